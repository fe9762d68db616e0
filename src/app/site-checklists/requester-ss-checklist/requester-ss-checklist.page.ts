import { Component, computed, inject, untracked } from '@angular/core';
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
import type { ScreenSegment, SegmentRequest, SsEquipmentItem } from '../checklist';
import { ChecklistService } from '../checklist.service';
import {
  answersIn,
  asksToClimb,
  availableIn,
  emptySegments,
  hasAvailable,
  isHandedIn,
  missing,
  missingIn,
  unanswered,
} from '../equipment';
import { OpenSiteChecklistService } from '../open-site-checklist';
import { recordedDetails, recordedReview } from '../recorded-site-checklist';

interface Answers {
  /** Absent until something is entered. */
  segments?: ScreenSegment[];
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
  private readonly record = this.open.present;
  /** What is stored, if anything is. */
  private readonly stored = computed(() => {
    const segments = presentIn(this.open.present.checklist_segment);
    return segments.length ? this.checklists.parseChecklistSegmentsFromRequest(segments) : undefined;
  });

  protected readonly about = computed(() => [
    ...recordedReview(this.open.present),
    recordedDetails(this.open.present),
  ]);
  protected readonly asksToClimb = asksToClimb(this.record.checklist_type);
  protected readonly answers = entries<Answers>({
    form: 'equipment',
    record: this.record._id,
    begin: () => ({ segments: this.stored(), agreed: false }),
    merge: (entered, began, now) =>
      merged(entered, { ...began, segments: began.segments ?? unanswered(now.segments) }, now),
    says: ({ segments }) => segments && answersIn(this.requestOf(segments).checklist_segment),
    state: () => textsIn(this.open.present.review_comment),
    anew: (entered) => ({ ...entered, agreed: false }),
  });

  /** What the company asks about, for a new checklist. */
  protected readonly opening = load(
    () => true,
    async () => {
      const stored = untracked(this.stored);
      if (stored) return stored;
      const tenant = tenantOf(this.auth.currentUserHR()!.user);
      return emptySegments(
        await this.checklists.getChecklistConfig(tenant, this.record.checklist_type ?? ''),
      );
    },
  );
  protected readonly segments = computed(() => this.answers().segments ?? this.opening.value());
  private readonly isApproved = computed(() => this.open.present.checklist_status === 'APPROVED');
  protected readonly missing = computed(() => {
    if (this.isApproved()) {
      return 'The Supervisor has approved this checklist: it stays as it is';
    }
    if (this.photos.busy()) return 'A photo is being uploaded';
    return missing(this.segments() ?? [], this.record.checklist_type, this.answers().agreed);
  });
  protected readonly missingIn = missingIn;
  protected readonly hasAvailable = hasAvailable;

  private requestOf(segments: ScreenSegment[]): SegmentRequest {
    return this.checklists.parseChecklistSegmentsToRequest(this.record._id, segments);
  }

  protected summaryOf(segment: ScreenSegment): string {
    return availableIn({ ...segment, photos: segment.images?.length ?? 0 }) || 'Nothing ticked';
  }

  protected enter(place: number, changed: Partial<ScreenSegment>): void {
    const segments = this.segments()!;
    this.answers.enter({ segments: segments.with(place, { ...segments[place], ...changed }) });
  }

  protected enterItem(place: number, item: number, changed: Partial<SsEquipmentItem>): void {
    const { equipmentsData } = this.segments()![place];
    this.enter(place, { equipmentsData: equipmentsData.with(item, { ...equipmentsData[item], ...changed }) });
  }

  /** Only a plain number can be typed: a comma is passed over. */
  protected enterQuantity(place: number, item: number, field: HTMLInputElement): void {
    const [typed] = /\d*\.?\d*/.exec(field.value.replace(/[^\d.]/g, ''))!;
    field.value = typed;
    this.enterItem(place, item, { quantity: +typed || 0 });
  }

  protected agree(): void {
    this.answers.enter({ agreed: true });
  }

  protected readonly submit = action(async () => {
    const request = this.requestOf(this.segments()!);
    if (this.asksToClimb) request.is_qualified_TA = this.answers().agreed;
    await this.open.asSeen({
      form: this.answers,
      about: this.isApproved,
      send: () => this.checklists.updateChecklistSegments(request),
      isDone: isHandedIn,
    });
    this.answers.forget();
    await this.open.backToList();
  });
}
