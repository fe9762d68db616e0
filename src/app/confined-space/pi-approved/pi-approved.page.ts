import { Component, inject } from '@angular/core';
import { NonNullableFormBuilder, ReactiveFormsModule } from '@angular/forms';
import { Router } from '@angular/router';
import { Failure } from '../../core/api/failure';
import { action } from '../../core/ui/action';
import { PermitScreenComponent } from '../../permits/permit-screen.component';
import { PermitsService } from '../../permits/permits.service';
import { RoleRowsComponent } from '../../permits/role-rows.component';
import { openSelected } from '../open-selected';

const SAFETY_CONDITIONS = [
  "'Deklarasi Latihan/ Kompetensi Ruang Terkurung' telah disemak merujuk kehadiran pekerja di tapak.",
  "'Kawalan Trafik dan Susun Atur Tapak' telah dilaksanakan merujuk AKS Bekerja di Jalanraya.",
  'Kelengkapan Pelindung Diri (PPE) dan Peralatan Keselamatan telah dipakai dan sedia digunakan oleh semua pekerja sebagaimana ditetapkan.',
  "Keputusan 'Ujian Atmosfera Awal' dipersetujui sebagai keadaan kemasukan oleh terima.",
  "'Orang Yang Dibenarkan Masuk' telah melengkapkan borang 'Deklarasi Status Kesihatan'",
];

/** Where the issuer approves a submitted permit or rejects it. */
@Component({
  selector: 'app-pi-approved',
  imports: [PermitScreenComponent, ReactiveFormsModule, RoleRowsComponent],
  templateUrl: './pi-approved.page.html',
})
export class PiApprovedPage {
  private readonly forms = inject(NonNullableFormBuilder);
  private readonly permits = inject(PermitsService);
  private readonly router = inject(Router);

  protected readonly permit = openSelected();
  protected readonly safetyConditions = SAFETY_CONDITIONS;
  protected readonly decision = this.forms.group({
    conditions: this.forms.array(SAFETY_CONDITIONS.map(() => false)),
    isApproved: this.forms.control<boolean | null>(null),
    comment: '',
  });

  /** An approval needs every safety condition, a rejection its reason. */
  protected isComplete(): boolean {
    const { conditions, isApproved, comment } = this.decision.getRawValue();
    return isApproved ? conditions.every((isMet) => isMet) : isApproved === false && !!comment;
  }

  protected readonly submit = action(
    async () => {
      const { isApproved, comment } = this.decision.getRawValue();
      await this.permits.evaluatePermitRequest(this.permit.value()!.record._id, !!isApproved, comment);
      await this.router.navigateByUrl('/tabs/pi-main', { replaceUrl: true });
    },
    {
      words: 'permit',
      // A refusal may mean that somebody has changed the permit meanwhile.
      failed: (thrown) => thrown instanceof Failure && thrown.httpStatus && this.permit.reload(),
    },
  );
}
