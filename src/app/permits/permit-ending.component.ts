import { Component, DestroyRef, booleanAttribute, computed, inject, input } from '@angular/core';
import { Router } from '@angular/router';
import { UserError } from '../core/api/failure';
import { START_STOP_TIMEOUT, withTimeout } from '../core/api/timeouts';
import { localPhotosIn } from '../core/local-photos';
import { isEquivalent } from '../core/merging';
import { MinuteClockService } from '../core/device/minute-clock.service';
import { action } from '../core/ui/action';
import { addressQuery } from '../core/ui/address';
import { formDraft } from '../core/ui/form-draft';
import { type FormIssue, issueAt } from '../core/ui/form-issue';
import { MissingComponent } from '../core/ui/missing.component';
import { QuestionsService } from '../core/ui/questions.service';
import { ToastsService } from '../core/ui/toasts.service';
import { type UploadResult, isNewPhoto, photoNeeded } from '../photos/photo';
import { PhotoSlotComponent } from '../photos/photo-slot.component';
import { PhotosService } from '../photos/photos.service';
import { type OpenPermit, OpenPermitService } from './open-permit';
import type { PermitStatus } from './permit-record';
import { PermitsService } from './permits.service';
import { RunningPermitsService } from './running-permits.service';

/** A module's texts about the end of its work. */
export interface EndingWords {
  photo: string;
  /** Why the work can't be closed without a photo, if the module has a text of its own. */
  noPhoto?: string;
  /** The declaration beside the photo. It is ticked once the work can be closed, because it isn't true before. */
  declaration?: string;
  close: string;
  terminate: string;
  /** Shown once the work has ended. */
  closed: string;
  terminated: string;
}

interface SitePhoto extends UploadResult {
  /** Missing in photos from earlier versions of the app. */
  takenAt?: number;
  /** All entries and exits when it was taken, if they were known. */
  stays?: unknown;
}

/**
 * Where the supervisor of the work closes or terminates it, with a photo of the site. It only needs the permit's id, so that
 * work can also be stopped while the permit can't be loaded.
 */
@Component({
  selector: 'app-permit-ending',
  imports: [MissingComponent, PhotoSlotComponent],
  template: `
    <section class="card" [hidden]="isLoading()">
      <app-photo-slot
        [label]="words().photo"
        [size]="highRisk() ? 'evidence' : 'square'"
        [filedAs]="highRisk() ? 'evidence' : 'photo'"
        [photo]="photo()"
        (photoChange)="keepPhoto($event)"
        (taking)="hasTried.set(true)"
        #slot
      >
        @if (words().declaration; as declaration) {
          <label class="tick">
            <input
              type="checkbox"
              [checked]="!closingIssue()"
              (click)="$event.preventDefault(); slot.take(photo())"
            />
            {{ declaration }}
          </label>
          @if (isPhotoOutdated()) {
            <p class="note">
              Take a new photo: people have gone in or out since, or this one is from another day
            </p>
          }
        } @else {
          <p class="title">{{ words().photo }}</p>
        }
      </app-photo-slot>
    </section>
    <section class="staying">
      <div class="issue"><app-missing [issue]="isLoading() ? undefined : closingIssue()" /></div>
      <div class="pair">
        @if (isLoading()) {
          <span></span>
        } @else {
          <button class="primary" [disabled]="!!closingIssue() || close.busy()" (click)="close()">
            {{ words().close }}
          </button>
        }
        <button class="danger-button stops-work" [disabled]="terminate.busy()" (click)="askToTerminate(slot)">
          {{ words().terminate }}
        </button>
      </div>
    </section>
  `,
  styles: `
    :host {
      display: contents;
    }
    .card[hidden] {
      display: none;
    }
    /* Keeps the bar low with long texts and large type: its parts stand side by side if there is room. */
    .staying {
      display: flex;
      flex-wrap: wrap;
      align-items: center;
      gap: 8px;
    }
    .issue {
      flex: 1 1 14rem;
    }
    /* An empty message keeps its space beside the buttons, so that they don't move under the user's finger. */
    .issue:has(app-missing:empty) {
      margin-bottom: -8px;
    }
    .pair {
      flex: 2 1 17rem;
      grid-template-columns: 1fr 1fr;
      gap: 8px;
    }
    .tick + .note {
      margin-top: 8px;
    }
    /* On a low screen, only the buttons stay in view. */
    @container (height < 22rem) and (width < 40rem) {
      .staying {
        display: contents;
      }
      .issue,
      .pair {
        flex: none;
      }
      .pair {
        position: sticky;
        z-index: 1;
        bottom: 0;
        order: 2;
        margin: 0 -16px calc(-1 * var(--pad));
        padding: 8px 16px;
        border-top: 1px solid var(--line);
        background: white;
      }
    }
    .pair > button,
    .tick {
      padding-inline: 0;
      font-size: min(0.9375rem, 5.5vw);
      line-height: 1.2;
    }
  `,
})
export class PermitEndingComponent {
  private readonly minuteClock = inject(MinuteClockService);
  private readonly open = inject(OpenPermitService);
  private readonly permitId = this.open.id()!;
  private readonly permitNo = addressQuery('permitNo')() ?? '';
  private readonly permits = inject(PermitsService);
  private readonly questions = inject(QuestionsService);
  private readonly router = inject(Router);
  private readonly running = inject(RunningPermitsService);
  private readonly toasts = inject(ToastsService);
  private readonly photos = inject(PhotosService);

  readonly words = input.required<EndingWords>();
  /** The user's list of permits, which opens afterwards. */
  readonly home = input.required<string>();
  /** Terminating high-risk work requires a reason, and its photo is filed as evidence. */
  readonly highRisk = input(false, { transform: booleanAttribute });

  /** Until the permit has loaded or failed to, only "Terminate" is shown, in its final place. */
  protected readonly isLoading = computed(() => {
    const { value, isLoading } = this.open.permit;
    return !value() && isLoading();
  });

  protected readonly photo = formDraft<SitePhoto | undefined>({
    form: 'closing-photo',
    recordId: this.permitId,
    fromRecord: () => undefined,
  });
  /** People went in or out after it was taken, or it is from another day: it doesn't show the site as it is left. */
  protected readonly isPhotoOutdated = computed(() => {
    const photo = this.photo();
    if (!photo) return false;
    const current = this.open.stays();
    // Without `photo.stays`, the permit hadn't loaded: people may have been inside.
    const hasChanged = current !== undefined && !isEquivalent(photo.stays, current);
    return hasChanged || !photo.takenAt || this.minuteClock.isExpired(photo.takenAt);
  });
  /** The user has opened the camera today. After that, "Terminate" doesn't ask for a photo again, even if none was taken. */
  protected readonly hasTried = formDraft({
    form: 'no-closing-photo',
    recordId: this.permitId,
    fromRecord: () => false,
    expire: () => false,
  });
  protected readonly closingIssue = computed((): FormIssue | undefined => {
    // "Terminate" may have opened the camera. It asks for the reason afterwards, so nothing else is requested here.
    if (this.photos.busy()) return this.photos.missing();
    const needed = this.open.closingNeeds();
    if (needed) return needed;
    const { photo, noPhoto } = this.words();
    if (this.isPhotoOutdated()) {
      return issueAt(`See photo: ${photo}`, 'To close, photograph the site as it is left now');
    }
    if (this.photo()) return this.photos.missing();
    const issue = photoNeeded(photo);
    if (noPhoto) return { ...issue, text: noPhoto };
    return this.hasTried() ? { ...issue, text: 'Without a photo, you can only terminate the work' } : issue;
  });

  /** Counts taps on "Terminate": a later one replaces an earlier one that is still waiting for a photo. */
  private latestTap = 0;
  /** Resolves once the questions that were open when the user left the screen are closed. */
  private questionsClosed = Promise.resolve();

  constructor() {
    // The work has ended in another way, or the user has left the screen: open questions are closed.
    inject(DestroyRef).onDestroy(() => {
      this.latestTap++;
      this.questionsClosed = this.questions.closeAll();
    });
  }

  private readonly reason = formDraft({
    form: 'ending-reason',
    recordId: this.permitId,
    fromRecord: () => '',
  });

  /** After a refused retake, the earlier photo comes back with its own time. */
  protected keepPhoto(photo?: SitePhoto): void {
    const isNew = photo && isNewPhoto(photo);
    this.photo.set(isNew ? { ...photo, takenAt: Date.now(), stays: this.open.stays() } : photo);
  }

  protected readonly close = action(() => {
    const close = this.permits.closePermit(this.permitId, this.photo()!.url);
    // An entrant may have gone in meanwhile. `submit` reloads the permit, so this check is up to date.
    const send = async () => {
      const issue = this.closingIssue();
      if (issue) throw new UserError(issue.text);
      await close.send();
    };
    const closed = this.highRisk() ? this.open.submitUnchecked(close) : this.open.submit({ ...close, send });
    return this.end(closed, 'CLOSED', this.words().closed);
  });

  /** Asks for a photo, unless the user has tried to take one today, then for the reason. A second tap skips the photo. */
  protected async askToTerminate(slot: PhotoSlotComponent): Promise<void> {
    const tap = ++this.latestTap;
    const photo = this.photo();
    if ((!photo || this.isPhotoOutdated()) && !this.hasTried()) await slot.take(photo);
    if (tap !== this.latestTap) return;
    const { permit } = this.open;
    const inside = this.open.peopleInside('Inside', permit.value(), !permit.isStale());
    const question = {
      header: 'Are you sure to terminate permit?',
      message: 'Please enter your reason to terminate.',
      // The dangers may also say that it is unknown who is inside.
      dangers: [...new Set([...inside, ...this.open.dangers()])],
    };
    await this.questions.askForText(question, 'Please enter text', this.reason, this.terminate);
  }
  protected readonly terminate = action(
    async () => {
      if (this.highRisk() && !this.reason()) {
        throw new UserError('Terminate permit requires comments. Please make a comment...');
      }
      // Stopping work doesn't wait for the photo's upload: the request is sent without it.
      const url = this.photo()?.url;
      const photo = localPhotosIn(url).length ? undefined : url;
      const terminate = this.permits.terminatePermit(this.permitId, this.reason(), photo);
      const before = this.open.permit.value();
      const name = this.open.name() || this.permitNo;
      await this.end(this.open.submitUnchecked(terminate), 'TERMINATED', this.words().terminated);
      // Not awaited: the overlay would stay until the user has confirmed the message.
      if (!this.highRisk()) void this.tellMissingExits(name, before);
    },
    { stopsWork: true },
  );

  /**
   * Names the people whose exit isn't recorded. Some may have gone in after the permit was loaded, so it is loaded once more. If
   * that takes too long, its version from `before` the end counts. The user may have opened another permit by then.
   */
  private async tellMissingExits(name: string, before?: OpenPermit): Promise<void> {
    const loading = this.permits.getPermitWithRoles(this.permitId, before);
    const latest = await withTimeout(loading, START_STOP_TIMEOUT).catch(() => undefined);
    const dangers = this.open.peopleInside('No exit recorded', latest ?? before, !!latest);
    await this.questionsClosed;
    const question = { header: 'Check that everyone is out', message: name, dangers, backdropDismiss: false };
    if (dangers.length) await this.questions.tell(question);
  }

  private async end(ended: Promise<void>, status: PermitStatus, done: string): Promise<void> {
    await ended;
    void this.running.end(this.permitId, status);
    for (const draft of [this.photo, this.hasTried, this.reason]) draft.discard();
    await this.router.navigateByUrl(this.home(), { replaceUrl: true });
    void this.toasts.success(done);
  }
}
