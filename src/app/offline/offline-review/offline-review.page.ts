/*
 * Lets one reviewer look through a captured permit, reopen its steps, tick the approval and add a
 * comment. The permit and the review step are fixed when the screen is created, while warnings and
 * missing steps are computed from signals. Warnings are refreshed every minute, because gas
 * readings age while the screen is open. Comments wait in form drafts until the last reviewer
 * submits: then they are joined and stored with the permit. Earlier reviewers only record their
 * step and pass the phone on.
 */
import { Component, computed, effect, inject, signal, untracked } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { READINGS, areOldReadings } from '../../confined-work/gas-readings';
import { MinuteClockService } from '../../core/device/minute-clock.service';
import { NetworkService } from '../../core/device/network.service';
import { SteadyClockService } from '../../core/device/steady-clock.service';
import { isEquivalent } from '../../core/merging';
import { FormDraftsService } from '../../core/session/form-drafts.service';
import { action } from '../../core/ui/action';
import { formDraft } from '../../core/ui/form-draft';
import { FormEndComponent } from '../../core/ui/form-end.component';
import { freshTick } from '../../core/ui/fresh-tick';
import { issueAt } from '../../core/ui/form-issue';
import { ScreenComponent } from '../../core/ui/screen.component';
import { ToastsService } from '../../core/ui/toasts.service';
import { WarningsComponent } from '../../core/ui/warnings.component';
import { OfflinePermitService } from '../../offline-store/offline-permit.service';
import { gasTestIn } from '../captured-gas-test';
import { OfflineProfileComponent } from '../offline-profile.component';
import type { AnyPermit } from '../step-draft';
import { holdersOf, stepsMissing } from '../wizard';
import { WizardService } from '../wizard.service';
import { reviewed } from './reviewed';

/** A reviewer checks a captured permit, corrects it, and approves it. The Permit Issuer comes last: then the permit is stored. */
@Component({
  selector: 'app-offline-review',
  imports: [FormEndComponent, IonIcon, OfflineProfileComponent, ScreenComponent, WarningsComponent],
  template: `
    <app-screen settings heading="Verify" [about]="wizard.about()">
      <app-warnings role="alert" [of]="unsafe()" />
      <app-offline-profile />
      @for (step of missing(); track step.path) {
        <button class="card row" (click)="wizard.open(step.path, { isUpdate: true })">
          <span>
            <span class="title">{{ step.heading }}</span>
            <span class="note">{{ step.isWritten ? OUTDATED : 'This is missing. Please fill it in' }}</span>
          </span>
          <ion-icon name="chevron-forward" />
        </button>
      }
      @for (section of sections(); track section.path) {
        <section class="card row">
          <div>
            <button class="row" (click)="wizard.open(section.path, { isUpdate: true, isReadonly: true })">
              <span>
                <span class="title">{{ section.title }}</span>
                <span class="note">{{ section.summary }}</span>
              </span>
            </button>
          </div>
          <button
            class="secondary"
            [attr.aria-label]="'Edit ' + section.title"
            (click)="wizard.open(section.path, { isUpdate: true })"
          >
            Edit
          </button>
        </section>
      }
      <section class="card">
        <app-warnings [of]="unsafe()" />
        <fieldset class="answers">
          <legend>I hereby confirm the following</legend>
          <label class="tick">
            <input type="checkbox" [checked]="isApproved()" (change)="isApproved.set(!isApproved())" />
            Permit to Work Approved
          </label>
        </fieldset>
        @for (words of comments; track $index) {
          <p>{{ words }}</p>
        }
        <label>
          Comments
          <textarea
            #text
            placeholder="Your message"
            [value]="comment()"
            (input)="comment.set(text.value)"
          ></textarea>
        </label>
      </section>
      <app-form-end
        footer
        [missing]="issue()"
        [busy]="submit.busy()"
        [next]="wizard.handover()"
        [dangerous]="isLast && unsafe().length > 0"
        (goOn)="submit()"
      >
        Submit
      </app-form-end>
    </app-screen>
  `,
})
export class OfflineReviewPage {
  private readonly network = inject(NetworkService);
  protected readonly offline = inject(OfflinePermitService);
  private readonly toasts = inject(ToastsService);
  private readonly formDrafts = inject(FormDraftsService);
  private readonly now = inject(MinuteClockService).now;
  protected readonly wizard = inject(WizardService);
  protected readonly OUTDATED = 'Declared on another day, or for a different team. Please declare it again';
  /** Only other screens change it. */
  private readonly permit = untracked(this.offline.activePermit)!;
  /**
   * Read once, so that the screen keeps its reviewer even if the wizard moves on. `indexOf` and
   * `===` below compare by identity, so this has to be the very object listed in `reviews`. With
   * reviews A, B and C, and B as the step, `earlier` is A alone and `isLast` is false.
   */
  private readonly step = untracked(this.wizard.step);
  private readonly reviews = untracked(this.wizard.definition).reviews;
  /** The reviews before this one. */
  private readonly earlier = this.reviews.slice(0, this.reviews.indexOf(this.step));
  /** After it, the work may start. */
  protected readonly isLast = this.step === this.reviews.at(-1);

  /**
   * Steps of the capture come first, then earlier reviews that are outdated. Those reviews were
   * given once, so they are marked as written, and the template asks for a new declaration instead
   * of calling them missing. The current review is not among them.
   */
  protected readonly missing = computed(() => {
    const isOutdated = (path: string) => this.offline.isOutdated(this.permit, path);
    const outdated = this.earlier.filter(({ path }) => isOutdated(path));
    return [
      ...stepsMissing(this.permit, isOutdated),
      ...outdated.map(({ path, role }) => ({ path, heading: role, isWritten: true })),
    ];
  });
  /**
   * A signal, because the age of the readings is found asynchronously. It is false until the first
   * answer arrives, and each answer updates the warnings.
   */
  private readonly areReadingsOld = signal(false);
  /**
   * Recalculated every minute, but an equivalent result keeps the old value and notifies nobody.
   * Without `equal`, each minute would bring a new array, and everything that depends on the
   * sections would react to it, including the approval.
   */
  protected readonly sections = computed(
    () => {
      this.now(); // warnings depend on the time
      return reviewed(this.permit, this.areReadingsOld());
    },
    { equal: isEquivalent },
  );
  /** All warnings: above everything else, and again where the reviewer decides. */
  protected readonly unsafe = computed(() => this.sections().flatMap(({ warnings }) => warnings));
  /**
   * Tied to the sections, since an approval applies to what the reviewer saw when ticking it.
   */
  protected readonly isApproved = freshTick(() => this.sections());
  /** Kept until the permit is stored. Every reviewer has a draft of their own. */
  protected readonly comment = formDraft({
    form: this.formOf(this.step),
    recordId: this.permit._id,
    isShared: true,
    // Nothing is taken over from the permit: a reviewer without a draft starts with an empty
    // comment.
    fromRecord: () => '',
  });
  /** The comments of the earlier reviewers, each with the role. */
  protected readonly comments = this.earlier.flatMap((step) => {
    // Has to be built from the same form name, permit and shared flag as the draft of `comment`
    // above. Otherwise the earlier comments are not found, and would be missing from the stored
    // permit, too.
    const key = this.formDrafts.storageKey(this.formOf(step), this.permit._id, true);
    const comment = this.formDrafts.read<string>(key)?.value;
    // An empty array makes `flatMap` leave out reviewers who wrote nothing.
    return comment ? `${step.role}: ${comment}` : [];
  });
  /**
   * Reports one problem at a time, the first of `missing()`. The approval is asked for only when
   * no step is missing or outdated.
   */
  protected readonly issue = computed(() => {
    const [step] = this.missing();
    if (!step)
      return this.isApproved()
        ? undefined
        : issueAt('Permit to Work Approved', 'Tick "Permit to Work Approved"');
    return step.isWritten
      ? issueAt(step.heading, `${step.heading}: please declare it again`)
      : issueAt(step.heading);
  });

  constructor() {
    const clock = inject(SteadyClockService);
    const test = gasTestIn(this.permit as AnyPermit);
    // Readings without a time add nothing to the list. The times are collected once, as the permit
    // does not change while this screen is open.
    const times = READINGS.flatMap(({ timeKey }) => test[timeKey] ?? []);
    effect(() => {
      this.now(); // runs every minute
      // The effect does not wait for the answer. The signal is set after the effect has run, so
      // setting it does not make the effect depend on it.
      void areOldReadings(clock, times).then((areOld) => this.areReadingsOld.set(areOld));
    });
  }

  /**
   * Names the draft after the path and whoever holds the role: the path "review" and the holder
   * "Team A" give "review Team A". If somebody else takes over the role, the name differs, and the
   * former holder's comment is not shown as theirs.
   */
  private formOf({ path, role }: typeof this.step): string {
    return `${path} ${holdersOf(this.permit, role)}`;
  }

  protected readonly submit = action(async () => {
    const { path, role } = this.step;
    if (!this.isLast) {
      // No section changes: the call passes only the path of this review. The comment is not
      // handed over here but stays in its draft, where the last reviewer's screen reads it.
      await this.offline.change({}, path);
      return this.wizard.openNext();
    }
    const own = this.comment();
    // The role is put before the last comment only if there are others to tell it from. With
    // "Supervisor: ok" before it, "fine" becomes a second line that starts with the role; alone,
    // it stays "fine". Empty comments are filtered out below, so they leave no blank lines.
    const allComments = [...this.comments, this.comments.length && own ? `${role}: ${own}` : own];
    const comment = allComments.filter(Boolean).join('\n');
    // Awaited before the screen is left: if storing fails, neither the list nor the message of
    // success appears, and the reviewer is still here with the comment.
    await this.offline.savePermitToLocalStorage(
      this.wizard.kind() === 'hr'
        ? {
            terminate_comment: '',
            acknowledge_permit_complete_comment: comment,
            permit_site_image_url: null,
          }
        : { acknowledge_permit_complete_comment: comment || undefined },
    );
    await this.wizard.open(this.wizard.definition().list.path);
    // With a network, the permit still waits until the user sends it: it can only be ended on this phone before that.
    const isOnline = await this.network.isConnected().catch(() => false);
    // Decides only the wording of the message. If the network check fails, it counts as offline,
    // because the permit is already stored by then and the submission must not end in an error.
    const next = isOnline ? '. Pull the list down to send it' : ', and is sent when there is a network';
    void this.toasts.success(`The permit is on this phone${next}`);
  });
}
