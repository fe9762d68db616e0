import { Component, inject } from '@angular/core';
import { Router } from '@angular/router';
import { Failure, UserError, failureText } from '../../core/api/failure';
import { ToastsService } from '../../core/ui/toasts.service';
import { refusals } from '../../high-risk-work/gaps';
import { OpenPermitService } from '../../permits/open-permit';
import { ChangeRequestsService } from '../change-requests.service';
import { undeclared } from '../declaration.component';
import { WorkStepComponent } from '../hrpermit/work-step.component';
import { leadBack, wizard, workEntries } from '../wizard';
import { askForChange, changeForms } from './ask-for-change';
import { changedTeam, changesFor } from './changed-team';

const FORGOTTEN = { text: "This phone hasn't saved which work you added. Please check it." };

/** The last step of a change request: it sends all that was entered, and hands the request in. */
@Component({
  selector: 'app-modifypermit-measures',
  imports: [WorkStepComponent],
  template: `<app-work-step page="measures" button="Submit Permit" [(form)]="entered" [go]="submit" />`,
})
export class ChangeMeasuresPage {
  private readonly changes = inject(ChangeRequestsService);
  private readonly open = inject(OpenPermitService);
  private readonly router = inject(Router);
  private readonly toasts = inject(ToastsService);
  private readonly host = wizard().host;
  private readonly leadBack = leadBack();
  private readonly team = changedTeam();
  private readonly askFor = askForChange(this.team);
  protected readonly entered = workEntries('equipment');

  protected readonly submit = async () => {
    // Whoever comes here by the address may have left out a step, and a full phone that dropped the page has forgotten
    // them; what was declared yesterday is declared anew.
    await this.leadBack({
      team: undeclared(this.team()),
      work: this.entered().isBegun ? refusals(this.entered(), 'work', this.host)[0] : FORGOTTEN,
      equipment: refusals(this.entered(), 'equipment', this.host)[0],
    });
    this.team.patch(changesFor(this.open.record, this.team()));
    const { permit_number } = this.open.record;
    const { _id: handedIn, isIn } = await this.askFor(changeForms(this.team(), this.entered()));
    const handIn = isIn ? undefined : this.changes.createPermitModificationChangeRequest(handedIn);
    await handIn?.catch((thrown) => {
      // Without an answer nobody knows.
      if (!(thrown instanceof Failure && thrown.isRefusal)) throw thrown;
      throw new UserError(`Permit No.${permit_number} was failed to be submitted!!! ${failureText(thrown)}`);
    });
    this.team.patch({ handedIn });
    void this.toasts.success(`Permit No.${permit_number} was submitted successfully.`);
    await this.router.navigateByUrl('/requester', { replaceUrl: true });
  };
}
