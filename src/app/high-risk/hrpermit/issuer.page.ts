/*
 * Lets the user choose a division and its Permit Issuer, and holds back the Next button while a
 * face check is due. The issuer choice keeps the selection and saves it; a separate draft
 * remembers whose face was verified. mustBeChecked compares the two, and the template shows either
 * the camera button or Next by its result. Once the check has succeeded, next() can save the
 * choice and open the work step.
 */
import { Component, computed, inject } from '@angular/core';
import { PermitType } from '../../core/session/sign-in-record';
import { SETTINGS } from '../../core/settings';
import { action } from '../../core/ui/action';
import { formDraft } from '../../core/ui/form-draft';
import { MissingComponent } from '../../core/ui/missing.component';
import { issuerChoice } from '../../permits/issuer-choice';
import { OpenPermitService } from '../../permits/open-permit';
import { PermitFormComponent } from '../../permits/permit-form.component';
import { isNearHighVoltage } from '../../permits/permit-record';
import { FaceRecognitionService } from '../../photos/face-recognition.service';
import { DivisionCascadeComponent } from '../../places/division-cascade.component';

/** The division of the work, and its Permit Issuer. Near high voltage, the Permit Issuer's face is checked. */
@Component({
  selector: 'app-hrpermit-issuer',
  imports: [DivisionCascadeComponent, MissingComponent, PermitFormComponent],
  template: `
    <app-permit-form heading="Permit Issuer (PI)" highRisk>
      <section class="card">
        <app-division-cascade
          highRisk
          [permitType]="issuer.permitType"
          [mayEndEarly]="issuer.isTp"
          [people]="issuer.issuers"
          [(chosen)]="issuer.chosen"
          (choice)="issuer.choice.set($event)"
        />
      </section>
      <div class="footer" footer>
        @if (mustBeChecked()) {
          <p class="note centred">Work near high voltage: take a photo of the Permit Issuer's face</p>
          <button class="primary" [disabled]="check.busy()" (click)="check()">Open camera</button>
        } @else {
          <app-missing [issue]="issuer.missing()" />
          <button class="primary" [disabled]="!issuer.choice() || next.busy()" (click)="next()">Next</button>
        }
      </div>
    </app-permit-form>
  `,
})
export class IssuerPage {
  private readonly open = inject(OpenPermitService);
  private readonly faces = inject(FaceRecognitionService);
  private readonly record = this.open.record;
  private readonly enableFaceRecognition = inject(SETTINGS).enableFaceRecognition;
  protected readonly issuer = issuerChoice(PermitType.highRisk);

  /** The id of the Permit Issuer whose face was checked. */
  private readonly present = formDraft({
    form: 'issuer-present',
    recordId: this.record._id,
    fromRecord: () => '',
    // Expiry forgets who was checked, so the photo has to be taken again.
    expire: () => '',
  });
  /**
   * Due only if the setting is on, the record is near high voltage and a person is chosen. Keeping
   * an id rather than a flag ties the check to one person: after 'a' was verified, choosing 'b'
   * makes this true again.
   */
  protected readonly mustBeChecked = computed(() => {
    const issuer = this.issuer.choice()?.person?._id;
    const isDue = this.enableFaceRecognition && isNearHighVoltage(this.record);
    return isDue && !!issuer && this.present() !== issuer;
  });

  /**
   * The id is read before the camera opens, so the draft names the person who was verified,
   * whatever is chosen meanwhile. If the verification fails, the draft is left as it was.
   */
  protected readonly check = action(async () => {
    const issuer = this.issuer.choice()!.person!._id;
    await this.faces.takePhotoAndVerify({ userId: issuer });
    this.present.set(issuer);
  });

  /**
   * The work step opens only if the save succeeds.
   */
  protected readonly next = action(async () => {
    await this.issuer.save();
    await this.open.openStep('work');
  });
}
