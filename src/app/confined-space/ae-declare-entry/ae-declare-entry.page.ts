import { Component, inject } from '@angular/core';
import { Router } from '@angular/router';
import { dateText } from '../../core/dates';
import { action } from '../../core/ui/action';
import { QuestionsService } from '../../core/ui/questions.service';
import { OpenPermitService } from '../../permits/open-permit';
import { ConfinedSpacePermitsService } from '../confined-space-permits.service';
import { EntrantDeclarationComponent } from '../entrant-declaration.component';

/** Where an entrant says that he goes in now. */
@Component({
  selector: 'app-ae-declare-entry',
  imports: [EntrantDeclarationComponent],
  template: `
    <app-entrant-declaration
      title="Pernyataan Memasuki dan Bekerja Di Ruang Terkurung (Lurang)"
      orderLabel="LOR / REKTO / ZAV VESK /Service No"
    >
      <button class="primary" [disabled]="submit.busy()" (click)="declareEntry()">Declare Entry</button>
    </app-entrant-declaration>
  `,
})
export class AeDeclareEntryPage {
  private readonly open = inject(OpenPermitService);
  private readonly permits = inject(ConfinedSpacePermitsService);
  private readonly questions = inject(QuestionsService);
  private readonly router = inject(Router);

  protected async declareEntry(): Promise<void> {
    const header = 'Saya (AE) bersetuju untuk masuk dan bekerja di ruang terkurung ini pada';
    const message = dateText(Date.now(), 'declared');
    if (await this.questions.choose({ header, message }, ['Submit'])) await this.submit();
  }

  protected readonly submit = action(async () => {
    await this.open.asSeen(this.permits.aeDeclareEntry(this.open.record._id));
    await this.router.navigateByUrl('/tabs/ae-landing', { replaceUrl: true });
  });
}
