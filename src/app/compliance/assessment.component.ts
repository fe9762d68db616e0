import { Component, type OnInit, computed, input, model, signal } from '@angular/core';
import { keyOf } from '../core/key-of';
import { toggled } from '../core/toggled';
import { FoldComponent } from '../core/ui/fold.component';
import { EvidenceComponent } from '../photos/evidence.component';
import { PhotoSlotComponent } from '../photos/photo-slot.component';
import {
  ANSWERS,
  type Assessment,
  type PhotoRule,
  type Segment,
  codeOf,
  itemId,
  lacksPhoto,
  nonCompliance,
  readAssessment,
  unansweredCount,
} from './assessment';
import type { CmAnswer, CmAssessedSegment } from './checklist-record';
import { LegendComponent } from './legend.component';

/**
 * The form of an assessment: answers, photos and remarks by segment, and a summary. For an inspector, the assessor's answers
 * (`seen`) stand beside the fields. Segments are folded until the user opens them.
 */
@Component({
  selector: 'app-assessment',
  imports: [EvidenceComponent, FoldComponent, LegendComponent, PhotoSlotComponent],
  templateUrl: './assessment.component.html',
  styleUrl: './assessment.component.css',
})
export class AssessmentComponent implements OnInit {
  readonly assessment = model.required<Assessment>();
  /** The role of the user who answers. */
  readonly by = input.required<'QA' | 'CI' | 'Rework'>();
  readonly photoRule = input<PhotoRule>('as required');
  readonly seen = input<CmAssessedSegment[]>([]);
  /** The verifier's remark, if the assessment was returned. */
  readonly returned = input<string | null>();

  protected readonly ANSWERS = ANSWERS;
  protected readonly codeOf = codeOf;
  protected readonly itemId = itemId;
  protected readonly keyOf = keyOf;
  protected readonly lacksPhoto = lacksPhoto;
  protected readonly Infinity = Infinity;
  protected readonly seenSegments = computed(() => readAssessment({ assessment: this.seen() }).segments);
  protected readonly opened = signal<readonly number[]>([]);
  protected readonly takesPhotos = computed(() =>
    this.assessment().segments.map(({ image_required }) => this.photoRule() === 'always' || !!image_required),
  );

  /** Opens the segments that are started but incomplete. In a new assessment, opens the first one. */
  ngOnInit(): void {
    const { segments } = this.assessment();
    const isStarted = (segment: Segment) => unansweredCount(segment) < segment.items.length;
    const incomplete = segments.flatMap((segment, index) =>
      isStarted(segment) && (unansweredCount(segment) || lacksPhoto(segment, this.photoRule()))
        ? [index]
        : [],
    );
    this.opened.set(segments.some(isStarted) ? incomplete : [0]);
  }

  protected toggle(index: number): void {
    this.opened.update((opened) => toggled(opened, index));
  }

  protected summaryOf(segment: Segment): string {
    return `${segment.items.length - unansweredCount(segment)} of ${segment.items.length} answered`;
  }

  /** All warnings in one line, so that the items below hardly move when one appears. */
  protected warningOf(segment: Segment, index: number): string {
    return [
      ...nonCompliance([segment, this.seenSegments()[index]]),
      ...(lacksPhoto(segment, this.photoRule()) ? ['Photo needed'] : []),
    ].join(' · ');
  }

  protected enter(index: number, changed: Partial<Segment>): void {
    this.assessment.update(({ segments, ...rest }) => ({
      ...rest,
      segments: segments.with(index, { ...segments[index], ...changed }),
    }));
  }

  protected answer(index: number, itemIndex: number, answer: CmAnswer): void {
    const { items } = this.assessment().segments[index];
    this.enter(index, { items: items.with(itemIndex, { ...items[itemIndex], answer }) });
  }

  protected summarise(summary: string): void {
    this.assessment.update((assessment) => ({ ...assessment, summary }));
  }
}
