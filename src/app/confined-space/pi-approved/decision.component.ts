import { Component, computed, inject } from '@angular/core';
import { FormField, form, required } from '@angular/forms/signals';
import { Router } from '@angular/router';
import { Failure } from '../../core/api/failure';
import { action } from '../../core/ui/action';
import { entries } from '../../core/ui/entries';
import { OpenPermitService } from '../../permits/open-permit';
import { PermitsService } from '../../permits/permits.service';

const SAFETY_CONDITIONS = [
  "'Deklarasi Latihan/ Kompetensi Ruang Terkurung' telah disemak merujuk kehadiran pekerja di tapak.",
  "'Kawalan Trafik dan Susun Atur Tapak' telah dilaksanakan merujuk AKS Bekerja di Jalanraya.",
  'Kelengkapan Pelindung Diri (PPE) dan Peralatan Keselamatan telah dipakai dan sedia digunakan oleh semua pekerja sebagaimana ditetapkan.',
  "Keputusan 'Ujian Atmosfera Awal' dipersetujui sebagai keadaan kemasukan oleh terima.",
  "'Orang Yang Dibenarkan Masuk' telah melengkapkan borang 'Deklarasi Status Kesihatan'",
];

type Choice = '' | 'approved' | 'rejected';

/** The issuer's decision on the permit on screen. */
@Component({
  selector: 'app-decision',
  imports: [FormField],
  templateUrl: './decision.component.html',
})
export class DecisionComponent {
  private readonly open = inject(OpenPermitService);
  private readonly permits = inject(PermitsService);
  private readonly router = inject(Router);
  private readonly permit = this.open.record;

  protected readonly safetyConditions = SAFETY_CONDITIONS;
  protected readonly entered = entries({
    form: 'decision',
    record: this.permit._id,
    stored: this.permit.updated_at,
    begin: () => ({ conditions: SAFETY_CONDITIONS.map(() => false), choice: '' as Choice, comment: '' }),
  });
  protected readonly decision = form(this.entered, (decision) => {
    required(decision.choice);
    required(decision.comment, { when: ({ valueOf }) => valueOf(decision.choice) === 'rejected' });
  });

  /** An approval needs every safety condition, a rejection its reason. */
  protected readonly missing = computed(() => {
    const { conditions, choice, comment } = this.entered();
    if (!choice) return 'Approve or reject the permit';
    if (choice === 'rejected') return comment ? '' : 'A rejection needs a comment';
    return conditions.every((isMet) => isMet) ? '' : 'An approval needs every safety condition above';
  });

  protected readonly submit = action(
    async () => {
      const { choice, comment } = this.entered();
      await this.permits.evaluatePermitRequest(this.permit._id, choice === 'approved', comment);
      this.entered.sent();
      await this.router.navigateByUrl('/tabs/pi-main', { replaceUrl: true });
    },
    // A refusal may mean that somebody has changed the permit meanwhile.
    { failed: (thrown) => thrown instanceof Failure && thrown.httpStatus && this.open.permit.reload() },
  );
}
