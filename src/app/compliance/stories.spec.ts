import type { Type } from '@angular/core';
import { complianceChecklist } from '../../../permit-server/demo/checklists.ts';
import { type AssessedSegment, type Checklist, settle } from '../../../permit-server/compliance/checklist.ts';
import { type Phone, type Tap, testStories } from '../../testing/stories';
import { same } from '../core/merging';
import { PhotosService } from '../photos/photos.service';
import type { Segment } from './assessment';
import { AssessmentScreenComponent } from './assessment-screen.component';
import { InspectionComponent } from './ci-cm-assess/inspection.component';
import { OpenChecklistService } from './open-checklist';
import { QaCmAssessPage } from './qa-cm-assess/qa-cm-assess.page';

type ChecklistPhone = Phone<Checklist, OpenChecklistService>;

/** While somebody answers, or may begin to. */
const OPEN: Record<string, string[]> = {
  QA: ['QA CREATED', 'QA REVERTED'],
  CI: ['QA COMPLETED', 'CI CREATED', 'CI REVERTED'],
};

const mayAssess = ({ role, record, open }: ChecklistPhone) =>
  OPEN[role].includes(open?.present.record.checklist_status ?? record.status);

/** The page of the assessor or of the inspector: they have the same screen. */
const assess = (phone: ChecklistPhone) =>
  phone.show(
    'checklist',
    (phone.role === 'QA' ? QaCmAssessPage : InspectionComponent) as Type<QaCmAssessPage>,
  );

async function change(phone: ChecklistPhone, enter: (segment: Segment) => Partial<Segment>): Promise<void> {
  const { entries } = (await assess(phone))['work'];
  entries.update(({ segments: [first, ...others], ...more }) => ({
    ...more,
    segments: [{ ...first, ...enter(first) }, ...others],
  }));
}

/** A segment in which nothing was answered says nothing. */
function answersIn({ item, remark, image_urls }: AssessedSegment): unknown[] {
  const answered = item.filter(({ cause_code }) => cause_code.some(({ comply }) => comply !== 'N/A'));
  return remark || image_urls?.length || answered.length ? [[answered, remark, image_urls]] : [];
}

async function send(phone: ChecklistPhone, isLast: boolean): Promise<Tap<Checklist>> {
  const page = await assess(phone);
  const [work, save, submit] = [page['work'], page['save'], page['submit']];
  const { assessment } = work.toSave().checklist_segment;
  const screen = phone.part(AssessmentScreenComponent, { by: phone.role, work });
  const isShown = ({ status, qa, ci } = phone.record) =>
    same((phone.role === 'QA' ? qa : ci).assessment, assessment) &&
    (!isLast || (status.startsWith(phone.role) && !OPEN[phone.role].includes(status)));
  const about = ({ status, qa, ci }: Checklist) => {
    const { assessment, revert_remark } = phone.role === 'QA' ? qa : ci;
    return [OPEN[phone.role].includes(status), revert_remark, assessment.flatMap(answersIn)];
  };
  return { go: () => screen['send'](isLast ? submit : save, isLast), isShown, about };
}

testStories<Checklist, OpenChecklistService>('a compliance checklist', {
  phones: {
    Zainab: ['zainab', '4:QA'],
    'Zainab on her other phone': ['zainab', '4:QA'],
    Daniel: ['daniel', '4:CI'],
    'Daniel on his other phone': ['daniel', '4:CI'],
  },
  begin: (['described', 'returned', 'completed', 'inspected', 'inspection returned'] as const).map(
    (last) => (world) => complianceChecklist(world, last),
  ),
  open: OpenChecklistService,
  things: () => ({}),
  acts: {
    'photographs the site': {
      isOffered: mayAssess,
      act: async (phone) => {
        await assess(phone);
        const photo = await phone.photograph();
        let old: Segment['photos'] = [];
        await change(phone, ({ photos }) => {
          old = photos;
          return { photos: [photo] };
        });
        for (const { url } of old) await phone.get(PhotosService).deletePhoto(url);
      },
    },
    'writes a remark': {
      isOffered: mayAssess,
      act: (phone) => change(phone, () => ({ remark: phone.words() })),
    },
    saves: { isOffered: mayAssess, act: (phone) => send(phone, false) },
    'hands it in': { isOffered: mayAssess, act: (phone) => send(phone, true) },
    'hears that its verifier returns it': {
      isOffered: ({ record }) => /^(QA|CI) SUBMITTED$/.test(record.status),
      act: async ({ record, world }) => {
        const event = record.status === 'QA SUBMITTED' ? 'returned' : 'inspection returned';
        settle(world, record, event, { remark: 'Look again' });
      },
    },
  },
});
