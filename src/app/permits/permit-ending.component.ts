import { Component, DestroyRef, booleanAttribute, computed, inject, input } from '@angular/core';
import { Router } from '@angular/router';
import { UserError } from '../core/api/failure';
import { localPhotosIn } from '../core/local-photos';
import { action } from '../core/ui/action';
import { formDraft } from '../core/ui/form-draft';
import { type FormIssue, issueAt } from '../core/ui/form-issue';
import { MissingComponent } from '../core/ui/missing.component';
import { QuestionsService } from '../core/ui/questions.service';
import { ToastsService } from '../core/ui/toasts.service';
import { type UploadResult, photoNeeded } from '../photos/photo';
import { PhotoSlotComponent } from '../photos/photo-slot.component';
import { PhotosService } from '../photos/photos.service';
import { OpenPermitService } from './open-permit';
import { PermitsService } from './permits.service';

/** How a module speaks of the end of its work. */
export interface EndingWords {
  photo: string;
  /** What is declared with the photo. It is ticked as soon as the work can be closed, because only then it is true. */
  declaration?: string;
  close: string;
  terminate: string;
  /** What stands afterwards. */
  closed: string;
  terminated: string;
}

interface SitePhoto extends UploadResult {
  /** Somebody went in or came out since, or it is of another day: it doesn't show the site as it is left. */
  isOutdated?: boolean;
}

/**
 * Where whoever supervises the work ends it, with a photo of the site. It needs nothing but the permit's id: stopping
 * work comes first.
 */
@Component({
  selector: 'app-permit-ending',
  imports: [MissingComponent, PhotoSlotComponent],
  template: `
    <section class="card">
      <app-photo-slot
        [label]="words().photo"
        [size]="highRisk() ? 'evidence' : 'square'"
        [filedAs]="highRisk() ? 'evidence' : 'photo'"
        [(photo)]="photo"
        (taking)="hasTried.set(true)"
        #slot
      >
        @if (words().declaration; as declaration) {
          <label class="tick">
            <input
              type="checkbox"
              [checked]="!closingLacks()"
              (click)="$event.preventDefault(); slot.take(photo())"
            />
            {{ declaration }}
          </label>
          @if (photo()?.isOutdated) {
            <p class="note">
              This photo no longer counts: people went in or out since, or it is from another day
            </p>
          }
        } @else {
          <p class="title">{{ words().photo }}</p>
        }
      </app-photo-slot>
    </section>
    <section class="staying">
      <div class="lack"><app-missing [lack]="closingLacks()" /></div>
      <div class="pair">
        <button class="primary" [disabled]="!!closingLacks() || close.busy()" (click)="close()">
          {{ words().close }}
        </button>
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
    /* It stays small, also where words are long or letters large: side by side where there is room. */
    .staying {
      display: flex;
      flex-wrap: wrap;
      align-items: center;
      gap: 8px;
    }
    .lack {
      flex: 1 1 14rem;
    }
    /* Beside the buttons it keeps its place: they don't grow to where it was tapped. */
    .lack:has(app-missing:empty) {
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
    /* Where there is no room for the bar, the button that stops work stays in sight alone. */
    @container (height < 22rem) and (width < 40rem) {
      .staying,
      .pair {
        display: contents;
      }
      .lack {
        flex: none;
      }
      .stops-work {
        position: sticky;
        z-index: 1;
        bottom: 0;
        order: 2;
      }
    }
    .pair > button,
    .tick {
      padding-inline: 0;
      font-size: 0.9375rem;
      line-height: 1.2;
    }
  `,
})
export class PermitEndingComponent {
  private readonly open = inject(OpenPermitService);
  private readonly permitId = this.open.id()!;
  private readonly permits = inject(PermitsService);
  private readonly questions = inject(QuestionsService);
  private readonly router = inject(Router);
  private readonly toasts = inject(ToastsService);
  private readonly photos = inject(PhotosService);

  readonly words = input.required<EndingWords>();
  /** The list of his permits. */
  readonly home = input.required<string>();
  /** Its termination needs a reason, and its photo is filed as evidence. */
  readonly highRisk = input(false, { transform: booleanAttribute });

  protected readonly photo = formDraft<SitePhoto | undefined>({
    form: 'closing-photo',
    recordId: this.permitId,
    fromRecord: () => undefined,
    dependsOn: () => this.open.stays(),
    expire: (photo) => photo && { ...photo, isOutdated: true },
  });
  /** Work is stopped without a photo where he tried in vain to take one: today he needn't again. */
  protected readonly hasTried = formDraft({
    form: 'no-closing-photo',
    recordId: this.permitId,
    fromRecord: () => false,
    expire: () => false,
  });
  protected readonly closingLacks = computed((): FormIssue | undefined => {
    // Whoever has tapped "Terminated" is asked for his reason after that.
    if (this.photos.busy()) return this.photos.missing();
    const needed = this.open.closingNeeds();
    if (needed) return needed;
    const { photo } = this.words();
    if (this.photo()?.isOutdated) {
      return issueAt(`See photo: ${photo}`, 'To close, photograph the site as it is left now');
    }
    if (this.photo()) return this.photos.missing();
    const lack = photoNeeded(photo);
    return this.hasTried()
      ? { ...lack, text: 'Without a photo, the work can be terminated, not closed' }
      : lack;
  });

  private taps = 0;

  constructor() {
    // The work has ended otherwise, or he has left it: nobody is asked any more how to end it.
    inject(DestroyRef).onDestroy(() => {
      this.taps++;
      void this.questions.closeAll();
    });
  }

  private readonly reason = formDraft({
    form: 'ending-reason',
    recordId: this.permitId,
    fromRecord: () => '',
  });

  protected readonly close = action(() => {
    const close = this.permits.closePermit(this.permitId, this.photo()!.url);
    // Somebody may have gone into the confined space since he looked. Stopping work waits for no look.
    const send = async () => {
      const lack = this.closingLacks();
      if (lack) throw new UserError(lack.text);
      await close.send();
    };
    const closed = this.highRisk() ? this.open.submitUnchecked(close) : this.open.submit({ ...close, send });
    return this.end(closed, this.words().closed);
  });

  /** The photo comes first, where he hasn't tried to take one yet. Whoever taps again meanwhile waits for none. */
  protected async askToTerminate(slot: PhotoSlotComponent): Promise<void> {
    const tap = ++this.taps;
    const photo = this.photo();
    if ((!photo || photo.isOutdated) && !this.hasTried()) await slot.take(photo);
    if (tap !== this.taps) return;
    const matter = {
      header: 'Are you sure to terminate permit?',
      message: 'Please enter your reason to terminate.',
      dangers: this.open.dangers(),
    };
    await this.questions.askForText(matter, 'Please enter text', this.reason, this.terminate);
  }
  protected readonly terminate = action(
    async () => {
      if (this.highRisk() && !this.reason()) {
        throw new UserError('Terminate permit requires comments. Please make a comment...');
      }
      // Stopping work doesn't wait for an upload: it goes without the photo.
      const url = this.photo()?.url;
      const photo = localPhotosIn(url).length ? undefined : url;
      const terminate = this.permits.terminatePermit(this.permitId, this.reason(), photo);
      await this.end(this.open.submitUnchecked(terminate), this.words().terminated);
    },
    { stopsWork: true },
  );

  private async end(ended: Promise<void>, done: string): Promise<void> {
    await ended;
    for (const entered of [this.photo, this.hasTried, this.reason]) entered.discard();
    await this.router.navigateByUrl(this.home(), { replaceUrl: true });
    void this.toasts.success(done);
  }
}
