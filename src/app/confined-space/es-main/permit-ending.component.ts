import { Component, inject, input } from '@angular/core';
import { Router } from '@angular/router';
import { action } from '../../core/ui/action';
import { entries } from '../../core/ui/entries';
import { QuestionsService } from '../../core/ui/questions.service';
import { ToastsService } from '../../core/ui/toasts.service';
import { OpenPermitService } from '../../permits/open-permit';
import { PermitsService } from '../../permits/permits.service';
import type { UploadResult } from '../../photos/photo';
import { PhotoSlotComponent } from '../../photos/photo-slot.component';
import { PhotosService } from '../../photos/photos.service';
import { SUPERVISORS_LANDING } from '../own-landing';

/**
 * Where the Entry Supervisor ends the work on the permit on screen, with a photo of the site without anybody inside.
 * It needs nothing but the permit: stopping work comes first.
 */
@Component({
  selector: 'app-permit-ending',
  imports: [PhotoSlotComponent],
  template: `
    <section class="card">
      <app-photo-slot label="Closing photo" [(photo)]="photo" #slot>
        <label class="tick">
          <input
            type="checkbox"
            [checked]="!!photo()"
            (click)="$event.preventDefault(); slot.take(photo())"
          />
          Authorised Entrant have exited the confined space and take closing photo.
        </label>
      </app-photo-slot>
    </section>
    @if (exitMissing()) {
      <p class="note">Closing needs the recorded exit of every entrant.</p>
    }
    <button
      class="primary"
      [disabled]="!photo() || exitMissing() || close.busy() || photos.busy()"
      (click)="close()"
    >
      Closed (PTW Ditamatkan)
    </button>
    <button
      class="danger-button"
      [disabled]="!photo() || close.busy() || photos.busy()"
      (click)="askToTerminate()"
    >
      Terminated (PTW Dibatalkan)
    </button>
  `,
  styles: `
    :host {
      display: contents;
    }
  `,
})
export class PermitEndingComponent {
  private readonly permit = inject(OpenPermitService).record;
  private readonly permits = inject(PermitsService);
  private readonly questions = inject(QuestionsService);
  private readonly router = inject(Router);
  private readonly toasts = inject(ToastsService);
  protected readonly photos = inject(PhotosService);
  /** An entrant's exit is not recorded. */
  readonly exitMissing = input.required<boolean>();

  protected readonly photo = entries<UploadResult | undefined>({
    form: 'closing-photo',
    record: this.permit._id,
    stored: this.permit.permit_status,
    begin: () => undefined,
  });

  protected readonly close = this.end((photo) => this.permits.closePermit(this.permit._id, photo));

  protected async askToTerminate(): Promise<void> {
    const header = 'Are you sure to terminate permit?';
    const message = 'Please enter your reason to terminate.';
    await this.questions.askForText({ header, message }, 'Please enter text', this.terminate);
  }
  private readonly terminate = this.end((photo, reason = '') =>
    this.permits.terminatePermit(this.permit._id, reason, photo),
  );

  private end(send: (photo: string, reason?: string) => Promise<void>) {
    return action(async (reason?: string) => {
      await send(this.photo()!.url, reason);
      this.photo.sent();
      this.photos.saved();
      await this.router.navigateByUrl(SUPERVISORS_LANDING, { replaceUrl: true });
      void this.toasts.success();
    });
  }
}
