/*
 * Shows the form in which the user either picks an infrastructure and ticks distances, or declares
 * "Not Safe" and enters measures. What the user enters is held solely in `entered`; the signals
 * for the template are computed from it, so a parent that sets the model updates the screen as
 * well. Answers and ticks go through the pure functions of `safe-distance`, which return a new
 * object, and the result replaces the model's value. A switch from one selection to another goes
 * through `begin`, which asks before it discards anything.
 */
import { Component, computed, inject, model } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { elementScroller } from '../core/ui/scrolling';
import { QuestionsService } from '../core/ui/questions.service';
import { ToastsService } from '../core/ui/toasts.service';
import { InputTrimDirective } from '../core/ui/trim.directive';
import { type UploadResult, photoOf } from '../photos/photo';
import { PhotoSlotComponent } from '../photos/photo-slot.component';
import type { SafetyDistance, UtilityStaff } from './high-risk-work';
import {
  type Choice,
  INFRASTRUCTURES,
  type NotSafe,
  type OfferedDistance,
  type Safe,
  answerText,
  answered,
  distancesOf,
  isKept,
  questionsOf,
  toggled,
} from './safe-distance';

/**
 * The keys are property names in `not_safe`. `as const` keeps them as literals, so that
 * `enterStaff` accepts just these two.
 */
const STAFF = [
  { key: 'supervision', name: 'Supervision by TNB/SESB/SESCO' },
  { key: 'cable_shutdown', name: 'Cable shutdown by TNB/SESB/SESCO' },
] as const;

/**
 * The form for the infrastructure near the work and the distances to it or, if they can't be kept, for the measures that are
 * taken instead. `nextToDo` returns what is missing in `entered`. Photos are taken by the screen's `PhotosService`.
 */
@Component({
  selector: 'app-safe-distance',
  imports: [InputTrimDirective, IonIcon, PhotoSlotComponent],
  templateUrl: './safe-distance.component.html',
  styleUrl: './safe-distance.component.css',
})
export class SafeDistanceComponent {
  private readonly questions = inject(QuestionsService);
  private readonly show = elementScroller();
  private readonly toasts = inject(ToastsService);

  readonly entered = model.required<SafetyDistance>();

  protected readonly infrastructures = INFRASTRUCTURES;
  protected readonly staff = STAFF;
  protected readonly answerText = answerText;
  protected readonly isKept = isKept;
  protected readonly safe = computed<Safe>(() => this.entered().safe ?? {});
  protected readonly questionList = computed(() => questionsOf(this.safe()));
  protected readonly distances = computed(() => distancesOf(this.safe()));
  protected readonly letter = computed(() => photoOf(this.entered().not_safe?.approval_letter));
  /**
   * The form handles one other document, so the first entry stands for the list.
   */
  protected readonly document = computed(() => photoOf(this.entered().not_safe?.others?.[0]));

  /**
   * A tap on the current infrastructure returns early, which keeps its answers and ticks and asks
   * nothing. While "Not Safe" is declared, the user has to untick it first.
   */
  protected async choose(infrastructure_type: string): Promise<void> {
    const { safe, not_safe } = this.entered();
    if (safe?.infrastructure_type === infrastructure_type) return;
    if (not_safe) {
      await this.toasts.error('Please uncheck "Not Safe" declaration box before you can proceed');
    } else {
      await this.begin({ safe: { infrastructure_type } });
    }
  }

  /** Toggles "Not Safe". The box shows `entered`: it doesn't change if the user decides to keep the earlier selection. */
  protected async declare(tap: Event): Promise<void> {
    // Stops the browser from flipping the box itself, before the question in `begin` has been
    // answered.
    tap.preventDefault();
    // Unticking leaves an empty object, with neither `safe` nor `not_safe`, so nothing is selected
    // any more.
    await this.begin(this.entered().not_safe ? {} : { not_safe: { supervision: {}, cable_shutdown: {} } });
  }

  protected answer(choice: Choice, answer: string): void {
    this.entered.set({ safe: answered(this.safe(), choice, answer) });
  }

  protected toggle(distance: OfferedDistance): void {
    this.entered.set({ safe: toggled(this.safe(), distance) });
  }

  protected enterStaff(key: (typeof STAFF)[number]['key'], changed: UtilityStaff): void {
    // `enter` merges one level deep. The earlier details are therefore spread here: a changed
    // `contact_number` alone would otherwise erase the `staff_id`.
    this.enter({ [key]: { ...this.entered().not_safe?.[key], ...changed } });
  }

  protected keepLetter(photo: UploadResult | undefined): void {
    this.enter({ approval_letter: photo?.url });
  }

  protected keepDocument(photo: UploadResult | undefined): void {
    // Without a photo this stores undefined rather than an empty list. A new photo replaces the
    // earlier one.
    this.enter({ others: photo && [photo.url] });
  }

  private enter(changed: NotSafe): void {
    // Builds the value from `not_safe` alone, so the two kinds of selection never end up side by
    // side.
    this.entered.update(({ not_safe }) => ({ not_safe: { ...not_safe, ...changed } }));
  }

  /**
   * Replaces the whole selection. The question appears only if there is something to lose, and a
   * refusal leaves `entered` as it was.
   */
  private async begin(selection: SafetyDistance): Promise<void> {
    const { safe, not_safe } = this.entered();
    const isBegun = !!safe || !!not_safe;
    if (isBegun && !(await this.questions.confirmationAlert('Your previous selection will be discarded!'))) {
      return;
    }
    this.entered.set(selection);
    // The part above it has closed, which may have moved the open one out of view.
    this.show('.open', 'start');
  }
}
