/*
 * Frames the compliance management screens and offers a Cancel button while the checklist on
 * screen can still be cancelled. The address decides which role and request apply, and the status
 * of the open record decides whether cancelling is still possible. Both meet in one computed
 * value, which hands the template a ready-made request; a tap passes it through a question and
 * then to the submission. The open checklist is provided here under two tokens that resolve to one
 * instance, so the frame and whatever injects either token below it share the same record.
 */
import { Component, computed, inject } from '@angular/core';
import { Router } from '@angular/router';
import { IonIcon } from '@ionic/angular/ion-icon';
import { FormDraftsService } from '../core/session/form-drafts.service';
import { action } from '../core/ui/action';
import { address } from '../core/ui/address';
import { QuestionsService } from '../core/ui/questions.service';
import { TabShellComponent } from '../core/ui/tab-shell.component';
import { FaceRecognitionService } from '../photos/face-recognition.service';
import { OpenRecord } from '../records/open-record';
import { ownLanding } from '../sign-in/own-landing';
import { SIGN_IN_MODULES } from '../sign-in/sign-in-modules';
import { ChecklistCmService } from './checklist-cm.service';
import { type ListedFor, isCancelled, isSubmitted } from './checklist-status';
import { type OpenChecklist, OpenChecklistService } from './open-checklist';

/** The frame of compliance management. Its "Cancel" button cancels the saved assessment or inspection on screen. */
@Component({
  selector: 'app-tabs-cm',
  imports: [IonIcon, TabShellComponent],
  providers: [OpenChecklistService, { provide: OpenRecord, useExisting: OpenChecklistService }],
  template: `
    <app-tab-shell [home]="home()" signIn="/landing-cm" (exited)="faces.loggedOut()">
      @if (cancelShown(); as send) {
        <button [disabled]="cancel.busy()" (click)="askToCancel(send)">
          <ion-icon name="close-circle-outline" />Cancel
        </button>
      }
    </app-tab-shell>
  `,
})
export class TabsCmPage {
  private readonly checklists = inject(ChecklistCmService);
  private readonly open = inject(OpenChecklistService);
  private readonly questions = inject(QuestionsService);
  private readonly router = inject(Router);
  private readonly formDrafts = inject(FormDraftsService);
  protected readonly faces = inject(FaceRecognitionService);
  protected readonly home = ownLanding(SIGN_IN_MODULES.compliance);

  /**
   * Keyed by the path without its query. An address that isn't listed has no role and no request,
   * and so no button.
   */
  private readonly cancellations: Partial<Record<string, [ListedFor, (id: string) => Promise<void>]>> = {
    '/tabs-cm/qa-cm-assess': ['QA', (id) => this.checklists.cancelQaAssess(id)],
    '/tabs-cm/ci-cm-assess': ['CI', (id) => this.checklists.cancelCiAssess(id)],
  };
  private readonly address = address();
  /** Sends the cancellation of the assessment or inspection on screen. Undefined if that can't be cancelled. */
  protected readonly cancelShown = computed(() => {
    const { isEditingSavedChecklist, id } = this.address().queryParams;
    // For example, '/tabs-cm/qa-cm-assess?id=7' is cut to '/tabs-cm/qa-cm-assess' and finds 'QA'.
    // The empty array leaves both names undefined on other screens.
    const [role, send] = this.cancellations[this.address().toString().split('?')[0]] ?? [];
    const status = this.open.record()?.checklist_status;
    // A missing status, as before a record is there, counts as over, which keeps the button
    // hidden.
    const isOver = !status || isCancelled(status) || isSubmitted(status, role!);
    // The id is bound here, so the request keeps its checklist even if the address changes while
    // the question is open.
    return isEditingSavedChecklist && role && !isOver ? () => send!(id) : undefined;
  });

  protected async askToCancel(send: () => Promise<void>): Promise<void> {
    const question = {
      header: 'Cancel Checklist?',
      message: 'Are you sure you want to cancel this checklist? ',
      cancel: 'No',
      confirm: 'Yes',
    };
    // Taken before the question, because the record can be replaced while the user is deciding.
    const shown = this.open.current;
    if (await this.questions.ask(question)) await this.cancel(send, shown);
  }
  protected readonly cancel = action(async (send: () => Promise<void>, shown: OpenChecklist) => {
    await this.open.submit({
      dependsOn: (latest) => latest?.record.checklist_status,
      shown,
      send,
      isDone: ({ record }) => isCancelled(record.checklist_status),
    });
    // Reached only if the submission didn't throw. After a failure, the draft and the screen stay
    // as they are.
    this.formDrafts.discardOpen();
    await this.router.navigateByUrl(this.home(), { replaceUrl: true });
  });
}
