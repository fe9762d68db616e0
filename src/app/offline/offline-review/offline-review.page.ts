import { Component, computed, inject, signal, untracked } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { NetworkService } from '../../core/device/network.service';
import { action } from '../../core/ui/action';
import { FormEndComponent } from '../../core/ui/form-end.component';
import { ScreenComponent } from '../../core/ui/screen.component';
import { ToastsService } from '../../core/ui/toasts.service';
import { OfflinePermitService } from '../../offline-store/offline-permit.service';
import { OfflineProfileComponent } from '../offline-profile.component';
import { stepsMissing } from '../walk';
import { WalkService } from '../walk.service';
import { reviewed } from './reviewed';

/** Somebody looks at a captured permit, corrects it, and lets it go on. The Permit Issuer does so last: then it is stored. */
@Component({
  selector: 'app-offline-review',
  imports: [FormEndComponent, IonIcon, OfflineProfileComponent, ScreenComponent],
  template: `
    <app-screen heading="Verify" [about]="walk.walk().list.heading">
      <app-offline-profile />
      @for (step of missing; track step.path) {
        <button class="card row" (click)="walk.open(step.path, { isUpdate: true })">
          <span>
            <span class="title">{{ step.heading }}</span>
            <span class="warning">This is missing. Please fill it in</span>
          </span>
          <ion-icon name="chevron-forward" />
        </button>
      }
      @for (section of sections; track section.path) {
        <section class="card row">
          <div>
            <button class="row" (click)="walk.open(section.path, { isUpdate: true, isReadonly: true })">
              <span>
                <span class="title">{{ section.title }}</span>
                <span class="note">{{ section.summary }}</span>
                @for (warning of section.warnings; track $index) {
                  <span class="warning">{{ warning }}</span>
                }
              </span>
            </button>
          </div>
          <button
            class="secondary"
            [attr.aria-label]="'Edit ' + section.title"
            (click)="walk.open(section.path, { isUpdate: true })"
          >
            Edit
          </button>
        </section>
      }
      <section class="card">
        <fieldset class="answers">
          <legend>I hereby confirm the following</legend>
          <label class="tick">
            <input type="checkbox" [checked]="isApproved()" (change)="isApproved.set(!isApproved())" />
            Permit to Work Approved
          </label>
        </fieldset>
        <label>
          Comments
          <textarea #text placeholder="Your message" (input)="comment.set(text.value)"></textarea>
        </label>
      </section>
      <app-form-end footer [missing]="lacks()" [busy]="submit.busy()" (goOn)="submit()">
        Submit
      </app-form-end>
    </app-screen>
  `,
  styles: `
    /* Each of them is read for itself. */
    .warning {
      margin-top: 6px;
    }
  `,
})
export class OfflineReviewPage {
  private readonly network = inject(NetworkService);
  private readonly offline = inject(OfflinePermitService);
  private readonly toasts = inject(ToastsService);
  protected readonly walk = inject(WalkService);
  /** It changes on other screens alone. */
  private readonly permit = untracked(this.offline.activePermit)!;
  protected readonly missing = stepsMissing(this.permit);
  protected readonly sections = reviewed(this.permit);
  protected readonly isApproved = signal(false);
  protected readonly comment = signal('');
  protected readonly lacks = computed(() => {
    const [step] = this.missing;
    return step ? `${step.heading} is missing` : this.isApproved() ? '' : 'Not approved yet';
  });

  protected readonly submit = action(async () => {
    const { list, reviews } = this.walk.walk();
    if (this.walk.step().path !== reviews.at(-1)!.path) return this.walk.goOn();
    if (this.walk.kind() === 'hr') {
      this.offline.change({
        review_comment: [],
        evaluate_comment: [],
        terminate_comment: '',
        acknowledge_permit_complete_comment: this.comment(),
        permit_site_image_url: null,
      });
    }
    await this.offline.savePermitToLocalStorage();
    await this.walk.open(list.path);
    // Its site may still have to be photographed: with a network it waits until its user sends it.
    const isOnline = await this.network.isConnected().catch(() => false);
    const next = isOnline ? '. Pull the list down to send it' : ', and is sent when there is a network';
    void this.toasts.success(`The permit is on this phone${next}`);
  });
}
