import { Component, computed, inject } from '@angular/core';
import { AuthService } from '../../core/session/auth.service';
import { tenantOf } from '../../core/session/sign-in-record';
import { merged } from '../../core/merging';
import { action } from '../../core/ui/action';
import { entries } from '../../core/ui/entries';
import { FoldComponent } from '../../core/ui/fold.component';
import { FormEndComponent } from '../../core/ui/form-end.component';
import { load } from '../../core/ui/load';
import { WaitingComponent } from '../../core/ui/waiting.component';
import { presentIn, textsIn } from '../../people/person';
import { RecordSectionsComponent } from '../../records/record-sections.component';
import { PhotoSlotComponent } from '../../photos/photo-slot.component';
import { PhotosService } from '../../photos/photos.service';
import { ChecklistScreenComponent } from '../../records/checklist-screen.component';
import type { ScreenSegment } from '../checklist';
import { ChecklistService } from '../checklist.service';
import {
  type Answers,
  answersIn,
  asksToClimb,
  availableIn,
  emptySegments,
  hasAvailable,
  isHandedIn,
  keyOf,
  missing,
  missingIn,
  withAnswers,
} from '../equipment';
import { OpenSiteChecklistService } from '../open-site-checklist';
import { recordedDetails, recordedReview } from '../recorded-site-checklist';

interface Entered extends Answers {
  /** He may climb the pole, for SSTA. */
  agreed: boolean;
}

/** What the crew has on site, with its photos: of a new checklist, or of one that is corrected. */
@Component({
  selector: 'app-requester-ss-checklist',
  imports: [
    ChecklistScreenComponent,
    FoldComponent,
    FormEndComponent,
    PhotoSlotComponent,
    RecordSectionsComponent,
    WaitingComponent,
  ],
  templateUrl: './requester-ss-checklist.page.html',
  styleUrl: './requester-ss-checklist.page.css',
})
export class RequesterSsChecklistPage {
  private readonly auth = inject(AuthService);
  private readonly checklists = inject(ChecklistService);
  protected readonly open = inject(OpenSiteChecklistService);
  private readonly photos = inject(PhotosService);
  private readonly id = this.open.present._id;
  /** What is stored, if anything is. */
  private readonly stored = computed(() => {
    const segments = presentIn(this.open.present.checklist_segment);
    return segments.length ? this.checklists.parseChecklistSegmentsFromRequest(segments) : undefined;
  });

  protected readonly about = computed(() => [
    ...recordedReview(this.open.present),
    recordedDetails(this.open.present),
  ]);
  private readonly type = computed(() => `${this.open.present.checklist_type ?? ''}`);
  protected readonly asksToClimb = computed(() => asksToClimb(this.type()));
  protected readonly answers = entries<Entered>({
    form: 'site-equipment',
    record: this.id,
    begin: () => ({ ...answersIn(this.stored() ?? []), open: {}, agreed: false }),
    merge: (entered, known, now) => ({
      ...entered,
      items: merged(entered.items, known.items, now.items),
      photos: merged(entered.photos, known.photos, now.photos),
    }),
    says: ({ items, photos }) => [items, photos],
    state: () => textsIn(this.open.present.review_comment),
    anew: (entered) => ({ ...entered, agreed: false }),
  });

  /** What the company asks about, for a new checklist. */
  protected readonly opening = load(
    () => (this.stored() ? undefined : this.type()),
    async (type) => {
      const tenant = tenantOf(this.auth.currentUserHR()!.user);
      return emptySegments(await this.checklists.getChecklistConfig(tenant, type));
    },
  );
  protected readonly segments = computed(() => {
    const segments = this.stored() ?? this.opening.value();
    return segments && withAnswers(segments, this.answers());
  });
  private readonly isApproved = computed(() => this.open.present.checklist_status === 'APPROVED');
  protected readonly missing = computed(() => {
    if (this.isApproved()) {
      return { text: 'The Supervisor has approved this checklist: it stays as it is' };
    }
    if (this.photos.busy()) return { text: 'A photo is being uploaded' };
    return missing(this.segments() ?? [], this.type(), this.answers().agreed);
  });
  protected readonly keyOf = keyOf;
  protected readonly hasAvailable = hasAvailable;

  protected warningsOf(segment: ScreenSegment): string[] {
    return missingIn(segment).map(({ text }) => text);
  }

  protected summaryOf(segment: ScreenSegment): string {
    return availableIn({ ...segment, photos: segment.images?.length ?? 0 }) || 'Nothing ticked';
  }

  protected enter<Part extends keyof Answers>(part: Part, name: string, answer: Answers[Part][string]): void {
    this.answers.enter({ [part]: { ...this.answers()[part], [name]: answer } });
  }

  /** Taken back, a tick says nothing. */
  protected answer(key: string, available: boolean, quantity: string): void {
    this.enter('items', key, { available: available || undefined, quantity });
  }

  protected agree(): void {
    this.answers.enter({ agreed: true });
  }

  protected readonly submit = action(async () => {
    const segments = this.segments()!;
    // He stands on what he sees, in the server's words: of another type, he may have answered more.
    this.answers.enter(answersIn(segments));
    const request = this.checklists.parseChecklistSegmentsToRequest(this.id, segments);
    if (this.asksToClimb()) request.is_qualified_TA = this.answers().agreed;
    await this.open.asSeen({
      form: this.answers,
      about: () => [this.isApproved(), this.type()],
      send: () => this.checklists.updateChecklistSegments(request),
      isDone: isHandedIn,
    });
    this.answers.forget();
    await this.open.backToList();
  });
}
