import { Component, computed, inject } from '@angular/core';
import { FormField, form } from '@angular/forms/signals';
import { Router } from '@angular/router';
import { pluralize } from '../../core/pluralize';
import { formDraft } from '../../core/ui/form-draft';
import { issueAt } from '../../core/ui/form-issue';
import { DecisionComponent } from '../../records/decision.component';
import { OpenPermitService } from '../../permits/open-permit';
import { PermitsService } from '../../permits/permits.service';

const SAFETY_CONDITIONS = [
  "'Deklarasi Latihan/ Kompetensi Ruang Terkurung' telah disemak merujuk kehadiran pekerja di tapak.",
  "'Kawalan Trafik dan Susun Atur Tapak' telah dilaksanakan merujuk AKS Bekerja di Jalanraya.",
  'Kelengkapan Pelindung Diri (PPE) dan Peralatan Keselamatan telah dipakai dan sedia digunakan oleh semua pekerja sebagaimana ditetapkan.',
  "Keputusan 'Ujian Atmosfera Awal' dipersetujui sebagai keadaan kemasukan oleh terima.",
  "'Orang Yang Dibenarkan Masuk' telah melengkapkan borang 'Deklarasi Status Kesihatan'",
];

const UNMET = SAFETY_CONDITIONS.map(() => false);

/** The Permit Issuer's decision on the open permit. All safety conditions have to be ticked before an approval. */
@Component({
  selector: 'app-approval',
  imports: [DecisionComponent, FormField],
  template: `
    <app-decision
      heading="Saya dengan ini mengesahkan:"
      statement="Saya dengan ini mengesahkan bahawa PTW ini mula berkuatkuasa dan lurang tersebut adalah selamat untuk dimasuki oleh pekerja dan telah menepati semua perkara di atas"
      approval="Permit to Work Approved"
      rejection="Permit to Work Rejected"
      [unmet]="unmet()"
      [decide]="decide"
      [leave]="leave"
    >
      @for (condition of safetyConditions; track condition) {
        <label class="tick"><input type="checkbox" [formField]="conditions[$index]" />{{ condition }}</label>
      }
    </app-decision>
  `,
  host: { style: 'display: contents' },
})
export class ApprovalComponent {
  private readonly open = inject(OpenPermitService);
  private readonly permits = inject(PermitsService);
  private readonly router = inject(Router);

  protected readonly safetyConditions = SAFETY_CONDITIONS;
  private readonly met = formDraft({
    form: 'safety-conditions',
    recordId: this.open.record._id,
    fromRecord: () => UNMET,
    dependsOn: this.open.content,
    expire: () => UNMET,
  });
  protected readonly conditions = form(this.met);
  protected readonly unmet = computed(() => {
    const [first, ...others] = SAFETY_CONDITIONS.filter((_, index) => !this.met()[index]);
    return first
      ? issueAt(first, `To approve, tick ${pluralize(others.length + 1, 'condition')}`)
      : undefined;
  });

  protected readonly decide = this.permits.evaluatePermitRequest.bind(this.permits);
  protected readonly leave = async () => {
    this.met.discard();
    await this.router.navigateByUrl('/tabs/pi-main', { replaceUrl: true });
  };
}
