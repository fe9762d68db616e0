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
  unanswered,
} from './assessment';
import type { CmAnswer, CmAssessedSegment } from './checklist-record';
import { LegendComponent } from './legend.component';

/**
 * Where a work site is assessed: each item answered with one tap, the evidence, and what else there is to say. An
 * inspector has the assessor's answers beside his own (`seen`). The segments stay one line each until they are wanted.
 */
@Component({
  selector: 'app-assessment',
  imports: [EvidenceComponent, FoldComponent, LegendComponent, PhotoSlotComponent],
  templateUrl: './assessment.component.html',
  styleUrl: './assessment.component.css',
})
export class AssessmentComponent implements OnInit {
  readonly assessment = model.required<Assessment>();
  /** Whose answers they are, as the labels call him. */
  readonly by = input.required<'QA' | 'CI' | 'Rework'>();
  readonly photoRule = input<PhotoRule>('as required');
  readonly seen = input<CmAssessedSegment[]>([]);
  /** The remark of the verifier who sent it back. */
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

  /** Whoever comes back to a page that was dropped finds what he was at; a new one begins with its first segment. */
  ngOnInit(): void {
    const { segments } = this.assessment();
    const isBegun = (segment: Segment) => unanswered(segment) < segment.items.length;
    const begun = segments.flatMap((segment, place) =>
      isBegun(segment) && (unanswered(segment) || lacksPhoto(segment, this.photoRule())) ? [place] : [],
    );
    this.opened.set(segments.some(isBegun) ? begun : [0]);
  }

  protected toggle(place: number): void {
    this.opened.update((opened) => toggled(opened, place));
  }

  protected summaryOf(segment: Segment): string {
    return `${segment.items.length - unanswered(segment)} of ${segment.items.length} answered`;
  }

  /** In one line: the items below hardly move when it appears. */
  protected warningOf(segment: Segment, place: number): string {
    return [
      ...nonCompliance([segment, this.seenSegments()[place]]),
      ...(lacksPhoto(segment, this.photoRule()) ? ['Photo needed'] : []),
    ].join(' · ');
  }

  protected enter(place: number, changed: Partial<Segment>): void {
    this.assessment.update(({ segments, ...rest }) => ({
      ...rest,
      segments: segments.with(place, { ...segments[place], ...changed }),
    }));
  }

  protected answer(place: number, number: number, answer: CmAnswer): void {
    const { items } = this.assessment().segments[place];
    this.enter(place, { items: items.with(number, { ...items[number], answer }) });
  }

  protected summarise(summary: string): void {
    this.assessment.update((assessment) => ({ ...assessment, summary }));
  }
}
