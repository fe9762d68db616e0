import { TitleCasePipe } from '@angular/common';
import { Component, computed, inject } from '@angular/core';
import { Router } from '@angular/router';
import { IonIcon } from '@ionic/angular/ion-icon';
import { permitWarnings } from '../../confined-work/warnings';
import { dateText } from '../../core/dates';
import { action } from '../../core/ui/action';
import { QuestionsService } from '../../core/ui/questions.service';
import { type OpenPermit, OpenPermitService } from '../../permits/open-permit';
import { meaningOf } from '../../permits/permit-record';
import type { Act } from '../../records/open-record';
import { ConfinedSpacePermitsService } from '../confined-space-permits.service';
import { EntrantDeclarationComponent } from '../entrant-declaration.component';

/** Where an entrant says that he goes in now. */
@Component({
  selector: 'app-ae-declare-entry',
  imports: [EntrantDeclarationComponent, IonIcon, TitleCasePipe],
  template: `
    <app-entrant-declaration
      title="Pernyataan Memasuki dan Bekerja Di Ruang Terkurung (Lurang)"
      orderLabel="LOR / REKTO / ZAV VESK /Service No"
    >
      <div>
        <p class="note">Status</p>
        <p>{{ status() | titlecase }}</p>
      </div>
      @for (warning of warnings(); track warning) {
        <p class="warning" role="alert"><ion-icon name="warning-outline" />{{ warning }}</p>
      }
      <button class="primary" [disabled]="isOver() || submit.busy()" (click)="declareEntry()">
        Declare Entry
      </button>
    </app-entrant-declaration>
  `,
})
export class AeDeclareEntryPage {
  private readonly open = inject(OpenPermitService);
  private readonly permits = inject(ConfinedSpacePermitsService);
  private readonly questions = inject(QuestionsService);
  private readonly router = inject(Router);

  protected readonly status = computed(() => this.open.record.permit_status);
  /** The list from which he came may be old. */
  protected readonly isOver = computed(() => !!meaningOf(this.status()).isOver);
  /** He stands in front of the manhole: what is wrong is told here, whatever list or screen he came from. */
  protected readonly warnings = computed(() => [
    ...(this.isOver() ? ['The work has ended: nobody may go in'] : []),
    ...this.open.warnings(),
  ]);

  protected async declareEntry(): Promise<void> {
    const shown = this.shown();
    const header = 'Saya (AE) bersetuju untuk masuk dan bekerja di ruang terkurung ini pada';
    // The question covers the warnings.
    const message = [dateText(Date.now(), 'declared'), ...this.warnings()].join('\n');
    if (await this.questions.choose({ header, message }, ['Submit'])) await this.submit(shown);
  }

  /** What the entrant knows now: readings may expire while the question is open. Other changes don't affect him. */
  private shown(): Pick<Act<OpenPermit>, 'seen' | 'about'> {
    const seen = this.open.present;
    const dangers = dangersIn(seen);
    return { seen, about: (now) => (now === seen ? dangers : now && dangersIn(now)) };
  }

  protected readonly submit = action(async (shown?: Pick<Act<OpenPermit>, 'seen' | 'about'>) => {
    const enter = this.permits.aeDeclareEntry(this.open.record._id);
    await this.open.asSeen({ ...enter, ...(shown ?? this.shown()) });
    await this.router.navigateByUrl('/tabs/ae-landing', { replaceUrl: true });
  });
}

function dangersIn({ record }: OpenPermit): unknown[] {
  return [record.permit_status, permitWarnings(record)];
}
