/*
 * Asks for the safety distance, saves it to the open permit and goes on to the wizard. What is
 * entered lives in a draft made for that permit. The end of the form is told what is missing in
 * the distance first, and only then what is missing in the photos.
 */
import { Component, computed, inject } from '@angular/core';
import { action } from '../../core/ui/action';
import { FormEndComponent } from '../../core/ui/form-end.component';
import { nextToDo } from '../../high-risk-work/safe-distance';
import { SafeDistanceComponent } from '../../high-risk-work/safe-distance.component';
import { OpenPermitService } from '../../permits/open-permit';
import { PermitFormComponent } from '../../permits/permit-form.component';
import { HighRiskPermitsService } from '../high-risk-permits.service';
import { distanceDraft } from '../hrpermit/form-drafts';
import { PhotosService } from '../../photos/photos.service';

/** The first step of a new permit near high voltage: the distance that the work keeps from it. */
@Component({
  selector: 'app-hrhvmenu',
  imports: [FormEndComponent, PermitFormComponent, SafeDistanceComponent],
  template: `
    <app-permit-form heading="Safety Distance" highRisk>
      <p class="note">Jarak Kelegaan Selamat dari Infra Elektrik</p>
      <app-safe-distance [(entered)]="entered" />
      <app-form-end footer [missing]="missing() ?? photos.missing()" [busy]="next.busy()" (goOn)="next()">
        Next
      </app-form-end>
    </app-permit-form>
  `,
})
export class HrhvmenuPage {
  private readonly open = inject(OpenPermitService);
  /**
   * Read once, when the page is created, so the permit has to be loaded by then. The routes see to
   * that by placing the page inside `WithPermitPage`.
   */
  private readonly draft = this.open.record;
  private readonly permits = inject(HighRiskPermitsService);
  protected readonly photos = inject(PhotosService);

  protected readonly entered = distanceDraft(this.draft);
  protected readonly missing = computed(() => nextToDo(this.entered()));

  protected readonly next = action(async () => {
    // Awaited before the next step opens: if saving fails, the navigation below doesn't run.
    await this.permits.updateSafeDistanceForm(this.draft._id, this.entered());
    await this.open.openStep('/hrpermit');
  });
}
