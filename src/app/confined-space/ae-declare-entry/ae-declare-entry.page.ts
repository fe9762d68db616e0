/*
 * Lets an entrant declare entry into a confined space and warns against going in when that isn't
 * possible or has failed. The permit's status and crew decide whether the button works, while its
 * warnings colour the button and are repeated in the question. The permit is captured with its
 * dangers before the question opens, and that snapshot travels with the submission, so a danger
 * that arises in between can be noticed. The outcome of the attempt is kept in a signal that feeds
 * the alert.
 */
import { TitleCasePipe } from '@angular/common';
import { Component, computed, inject, signal } from '@angular/core';
import { Router } from '@angular/router';
import { permitWarnings } from '../../confined-work/warnings';
import { dateText } from '../../core/dates';
import { action } from '../../core/ui/action';
import { QuestionsService } from '../../core/ui/questions.service';
import { WarningsComponent } from '../../core/ui/warnings.component';
import { type OpenPermit, OpenPermitService } from '../../permits/open-permit';
import { meaningOf } from '../../permits/permit-record';
import type { Submission } from '../../records/open-record';
import { ConfinedSpacePermitsService } from '../confined-space-permits.service';
import { EntrantDeclarationComponent } from '../entrant-declaration.component';

/** An entrant declares entry, immediately before going in. */
@Component({
  selector: 'app-ae-declare-entry',
  imports: [EntrantDeclarationComponent, TitleCasePipe, WarningsComponent],
  template: `
    <app-entrant-declaration
      title="Pernyataan Memasuki dan Bekerja Di Ruang Terkurung (Lurang)"
      orderLabel="LOR / REKTO / ZAV VESK /Service No"
    >
      <div>
        <p class="note">Status</p>
        <p>{{ status() | titlecase }}</p>
      </div>
      <div footer class="footer">
        <app-warnings role="alert" [of]="reasonsToStayOut()" />
        @if (hasEntered()) {
          <p class="note centred">Your entry is already recorded</p>
        }
        <button
          [class]="open.warnings().length ? 'danger-button' : 'primary'"
          [disabled]="isOver() || hasEntered() || submit.busy()"
          (click)="declareEntry()"
        >
          Declare Entry
        </button>
      </div>
    </app-entrant-declaration>
  `,
})
export class AeDeclareEntryPage {
  protected readonly open = inject(OpenPermitService);
  private readonly permits = inject(ConfinedSpacePermitsService);
  private readonly questions = inject(QuestionsService);
  private readonly router = inject(Router);

  protected readonly status = computed(() => this.open.record.permit_status);
  /** The permit may have ended since the list was loaded. */
  protected readonly isOver = computed(() => !!meaningOf(this.status()).isOver);
  /** After a lost response, a refresh may show that the entry was recorded. */
  protected readonly hasEntered = computed(() => this.permits.hasEntered(this.open.current));
  /** The last attempt failed. Stays on screen: the entrant could miss a toast, and go in undeclared. */
  private readonly hasFailed = signal(false);
  /**
   * Both lines can show at once. The second one disappears as soon as a refreshed permit shows the
   * entry, even though the failure flag is still set.
   */
  protected readonly reasonsToStayOut = computed(() => [
    ...(this.isOver() ? ['This permit is over. Do not go in.'] : []),
    ...(this.hasFailed() && !this.hasEntered() ? ["Your entry isn't recorded. Don't go in."] : []),
  ]);

  protected async declareEntry(): Promise<void> {
    // Must come before the question: a snapshot taken after the answer would already contain
    // dangers that the entrant never saw.
    const shown = this.shown();
    const header = 'Saya (AE) bersetuju untuk masuk dan bekerja di ruang terkurung ini pada';
    const message = dateText(Date.now(), 'declared');
    const dangers = this.open.warnings();
    const dangerous = dangers.length ? 'Submit' : undefined;
    // Without an answer nothing is sent, and a message about an earlier failure stays on screen.
    if (!(await this.questions.choose({ header, message, dangers }, ['Submit'], dangerous))) return;
    // Clears the previous failure while the new attempt runs. The next line sets it again if the
    // action doesn't report success.
    this.hasFailed.set(false);
    this.hasFailed.set(!(await this.submit(shown)));
  }

  /**
   * The permit with its dangers as the entrant sees them now: gas readings may expire while the question is open. Other changes
   * in the permit are no conflict.
   */
  private shown(): Pick<Submission<OpenPermit>, 'shown' | 'dependsOn'> {
    const shown = this.open.current;
    const dangers = statusAndWarnings(shown);
    return {
      shown,
      // For the permit on screen, this returns the list made earlier instead of computing it
      // again. If a reading expires during the question, the earlier list lacks the warning and a
      // list computed from the latest permit has it, so the two differ. Computed twice at the same
      // moment, they would match and hide the change.
      dependsOn: (latest) => (latest === shown ? dangers : latest && statusAndWarnings(latest)),
    };
  }

  protected readonly submit = action(async (shown?: Pick<Submission<OpenPermit>, 'shown' | 'dependsOn'>) => {
    const entry = this.permits.aeDeclareEntry(this.open.record._id);
    // The snapshot is spread last, so its values win over any of the same name in the entry.
    // Without an argument, the snapshot is taken at this moment.
    await this.open.submit({ ...entry, ...(shown ?? this.shown()) });
    await this.router.navigateByUrl('/tabs/ae-landing', { replaceUrl: true });
  });
}

function statusAndWarnings({ record }: OpenPermit): unknown[] {
  return [record.permit_status, permitWarnings(record)];
}
