/*
 * Frames the high-risk permit screens with a tab shell and adds buttons that depend on the user's
 * role and the permit's status. The component provides its own open-permit service, so the Delete
 * button and the status check in the constructor follow the same record. That check acts once,
 * when the record first has a status. Deleting goes from a question to the server request, then to
 * the drafts on the phone, and ends on the landing screen.
 */
import { Component, computed, effect, inject } from '@angular/core';
import { ActivatedRoute, Router } from '@angular/router';
import { IonIcon } from '@ionic/angular/ion-icon';
import { AuthService } from '../core/session/auth.service';
import { FormDraftsService } from '../core/session/form-drafts.service';
import { DialogsService } from '../core/ui/dialogs.service';
import { QuestionsService } from '../core/ui/questions.service';
import { TabShellComponent } from '../core/ui/tab-shell.component';
import { EsSearchComponent } from '../people/es-search.component';
import { FaceRecognitionService } from '../photos/face-recognition.service';
import { OpenPermitService } from '../permits/open-permit';
import { mayBeDraft } from '../permits/permit-record';
import { OpenRecord } from '../records/open-record';
import { ownLanding } from '../sign-in/own-landing';
import { SIGN_IN_MODULES } from '../sign-in/sign-in-modules';
import { HighRiskPermitsService } from './high-risk-permits.service';
import { OpenHighRiskPermit } from './modalpopup/open-high-risk-permit';

/** The frame of the high-risk module. It has "Search" for roles that work with a team, and "Delete" while a draft is open. */
@Component({
  selector: 'app-high-risk-tabs',
  imports: [IonIcon, TabShellComponent],
  providers: [
    { provide: OpenPermitService, useClass: OpenHighRiskPermit },
    { provide: OpenRecord, useExisting: OpenPermitService },
  ],
  template: `
    <app-tab-shell
      [home]="home()"
      signIn="/landing-hr"
      [discardButton]="data['discardButton']"
      [homeQuestion]="data['homeQuestion']"
      [exitsAtOnce]="!!data['exitsAtOnce']"
      (exited)="faces.loggedOut()"
    >
      @if (role() !== 'PI') {
        <button (click)="search()"><ion-icon name="search-outline" />Search</button>
      }
      @if (draft(); as draft) {
        <button (click)="askToDelete(draft._id)"><ion-icon name="trash-outline" />Delete</button>
      }
    </app-tab-shell>
  `,
})
export class HighRiskTabsPage {
  private readonly dialogs = inject(DialogsService);
  private readonly permits = inject(HighRiskPermitsService);
  private readonly questions = inject(QuestionsService);
  private readonly router = inject(Router);
  private readonly formDrafts = inject(FormDraftsService);
  protected readonly faces = inject(FaceRecognitionService);
  protected readonly role = inject(AuthService).loginRole;
  protected readonly home = ownLanding(SIGN_IN_MODULES.highRisk);
  protected readonly data = inject(ActivatedRoute).snapshot.data;

  /**
   * The providers above create this instance for the component, and `OpenRecord` is an alias of
   * it, so both tokens give the same record.
   */
  private readonly open = inject(OpenPermitService);
  /**
   * Undefined until the record has loaded, and for every status except exactly DRAFT, so Delete
   * can't appear before the status is known.
   */
  protected readonly draft = computed(() => {
    const record = this.open.permit.value()?.record;
    return record?.permit_status === 'DRAFT' ? record : undefined;
  });

  constructor() {
    // If the draft was submitted meanwhile, the permit opens instead of the step: it may have been returned.
    const opened = effect(() => {
      const status = this.open.permit.value()?.record.permit_status;
      // The permit may still be loading. The effect has read the signal, so it runs again when the
      // value arrives.
      if (!status) return;
      // The first status settles the matter. Without this, a later change, such as the user's own
      // submission of the draft, would repeat the check and could open the other step.
      opened.destroy();
      if (this.data['isForDrafts'] && !mayBeDraft(status)) void this.open.openStep('/modalpopup');
    });
  }

  protected search(): void {
    void this.dialogs.open(EsSearchComponent, { heading: 'High Risk', byCertificate: true });
  }

  protected async askToDelete(permitId: string): Promise<void> {
    const message = 'Are you sure to delete this permit application?';
    if (!(await this.questions.ask({ header: 'Confirm!', message, confirm: 'Ok' }))) return;
    // If this fails, the draft stays on the server, where no list shows it.
    this.permits.deleteRequestorCurrentPermit(permitId).catch(() => undefined);
    // On the pages about the work, this also removes the draft of the other page, through the
    // callback that `workDraft` registers.
    this.formDrafts.discardOpen();
    // Replaces the history entry, so that Back doesn't return to the page of the deleted permit.
    await this.router.navigateByUrl(this.home(), { replaceUrl: true });
  }
}
