import { Component, computed, inject, signal } from '@angular/core';
import { action } from '../../core/ui/action';
import { ScreenComponent } from '../../core/ui/screen.component';
import { ToastsService } from '../../core/ui/toasts.service';
import { OfflinePermitService } from '../../offline-store/offline-permit.service';
import { OfflineProfileComponent } from '../offline-profile.component';
import { WalkService } from '../walk.service';

/** What a reviewer can open, and at which step. */
const SECTIONS = {
  cs: {
    'Entry Supervisor': 'offline-cs-es-new-permit',
    'Authorised Gas Tester': 'offline-cs-agt-pgd-calibration',
    'Stand-by Person': 'offline-cs-sp-capture-record',
    'Authorised Entrant': 'offline-cs-ae-health',
  },
  hr: {
    'Project Details': 'offline-hr-requestor-new-permit',
    'Supervisor and Team Members': 'offline-hr-requestor-add-member',
    'Permit Issuer (PI)': 'offline-hr-requestor-add-pi',
    'Work Category': 'offline-hr-requestor-add-work',
    'Personal Protective Equipment (PPE)': 'offline-hr-requestor-add-ppe',
    'Safety Measures (Optional)': 'offline-hr-requestor-add-ppe-safety-measure',
  },
};

/** Somebody looks at a captured permit, corrects it, and lets it go on. The Permit Issuer does so last: then it is stored. */
@Component({
  selector: 'app-offline-review',
  imports: [OfflineProfileComponent, ScreenComponent],
  template: `
    <app-screen heading="Verify" [about]="walk.walk().title">
      <app-offline-profile />
      @for (section of sections(); track section.path) {
        <section class="card row">
          <button class="link" (click)="walk.open(section.path, { isUpdate: true, isReadonly: true })">
            {{ section.title }}
          </button>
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
      <div class="footer" footer>
        <button class="primary" [disabled]="!isApproved() || submit.busy()" (click)="submit()">Submit</button>
      </div>
    </app-screen>
  `,
  styles: `
    .link {
      flex: 1;
      padding: 0;
      font-weight: 700;
      text-align: start;
    }
  `,
})
export class OfflineReviewPage {
  private readonly offline = inject(OfflinePermitService);
  private readonly toasts = inject(ToastsService);
  protected readonly walk = inject(WalkService);
  protected readonly sections = computed(() =>
    Object.entries(SECTIONS[this.walk.kind()]).map(([title, path]) => ({ title, path })),
  );
  protected readonly isApproved = signal(false);
  protected readonly comment = signal('');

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
    void this.toasts.success('The permit is on this phone, and is sent when there is a network');
  });
}
