/*
 * Provides one `OpenConfinedSpacePermit` to the pages of the module; the other two tokens are
 * aliases of it, so they all see the same open permit. The extra buttons depend on the user's
 * landing route and then on the permit's status. Cancelling goes from the question in
 * `askToCancel` through `cancel`, which checks the crew just before sending, to `leave`.
 */
import { Component, computed, inject } from '@angular/core';
import { Router } from '@angular/router';
import { IonIcon } from '@ionic/angular/ion-icon';
import { UserError } from '../../core/api/failure';
import { FormDraftsService } from '../../core/session/form-drafts.service';
import { action } from '../../core/ui/action';
import { DialogsService } from '../../core/ui/dialogs.service';
import { QuestionsService } from '../../core/ui/questions.service';
import { TabShellComponent } from '../../core/ui/tab-shell.component';
import { EsSearchComponent } from '../../people/es-search.component';
import { type OpenPermit, OpenPermitService } from '../../permits/open-permit';
import { meaningOf } from '../../permits/permit-record';
import { PermitsService } from '../../permits/permits.service';
import { FaceRecognitionService } from '../../photos/face-recognition.service';
import { OpenRecord } from '../../records/open-record';
import { ownLanding } from '../../sign-in/own-landing';
import { SIGN_IN_MODULES } from '../../sign-in/sign-in-modules';
import { crewOf, isInside, mayMissEntrant } from '../crew';
import { SUPERVISORS_LANDING } from '../supervisors-landing';
import { OpenConfinedSpacePermit } from '../open-confined-space-permit';

/**
 * The frame of the confined-space module. The Entry Supervisor also has buttons here to search for people, to leave a draft, and
 * to cancel the open permit.
 */
@Component({
  selector: 'app-tabs',
  imports: [IonIcon, TabShellComponent],
  providers: [
    OpenConfinedSpacePermit,
    { provide: OpenPermitService, useExisting: OpenConfinedSpacePermit },
    { provide: OpenRecord, useExisting: OpenPermitService },
  ],
  template: `
    <app-tab-shell [home]="home()" signIn="/landing-cs" (exited)="faces.loggedOut()">
      @if (home() === supervisorsLanding) {
        <button (click)="search()"><ion-icon name="search-outline" />Search</button>
        @if (permit(); as permit) {
          @if (permit.permit_status === 'DRAFT') {
            <button (click)="leave()"><ion-icon name="trash-outline" />Delete</button>
          } @else if (!meaningOf(permit.permit_status).isOver) {
            <button
              [disabled]="permit.permit_status === 'APPROVED' || cancel.busy()"
              (click)="askToCancel(permit._id)"
            >
              <ion-icon name="close-circle-outline" />Cancel
            </button>
          }
        }
      }
    </app-tab-shell>
  `,
})
export class TabsPage {
  private readonly dialogs = inject(DialogsService);
  private readonly permits = inject(PermitsService);
  private readonly questions = inject(QuestionsService);
  private readonly router = inject(Router);
  private readonly formDrafts = inject(FormDraftsService);
  protected readonly faces = inject(FaceRecognitionService);
  protected readonly home = ownLanding(SIGN_IN_MODULES.confinedSpace);
  protected readonly supervisorsLanding = SUPERVISORS_LANDING;

  private readonly open = inject(OpenPermitService);
  /**
   * Undefined while no permit is loaded, which hides the buttons for leaving and cancelling.
   */
  protected readonly permit = computed(() => this.open.permit.value()?.record);
  protected readonly meaningOf = meaningOf;

  protected search(): void {
    void this.dialogs.open(EsSearchComponent);
  }

  /** Discards what was entered on this phone. The permit itself stays on the server as a draft. */
  protected async leave(): Promise<void> {
    // Also runs after a successful cancellation. The drafts go before the navigation, and
    // `replaceUrl` keeps the browser's Back from returning to the permit's page.
    this.formDrafts.discardOpen();
    await this.router.navigateByUrl(SUPERVISORS_LANDING, { replaceUrl: true });
  }

  protected async askToCancel(permitId: string): Promise<void> {
    // Taken before the question is asked, because the open permit may change while the dialog is
    // up. `submit` is thus told what the user was looking at when deciding.
    const shown = this.open.current;
    const isSure = await this.questions.ask({
      header: 'Are you sure to Cancel?',
      message: 'If you select Confirm then the permit will be cancel else select No to continue',
      dangers: this.open.dangers(),
      cancel: 'No',
    });
    if (isSure) await this.cancel(permitId, shown);
  }

  /**
   * Expects the permit as the user saw it in `shown`. The crew, however, is checked against
   * `open.current` when `send` runs, so an entry that has become known by then still stops the
   * cancellation.
   */
  protected readonly cancel = action(async (permitId: string, shown: OpenPermit) => {
    const cancel = this.permits.cancelPermit(permitId);
    const send = async () => {
      this.requireEveryoneOut();
      await cancel.send();
    };
    // `send` has to come after the spread, or the request's own `send` would replace it and skip
    // the crew check.
    await this.open.submit({ ...cancel, send, shown });
    // Reached only if `submit` succeeds. After a failure the drafts are kept and the user stays on
    // the page.
    await this.leave();
  });

  /** Throws if people may be inside: a cancelled permit disappears from all lists, so a missing exit would go unnoticed. */
  private requireEveryoneOut(): void {
    // People known to be inside are looked for first, since that message tells the user what to
    // do. Finding nobody isn't proof enough, so the second check refuses as well if an entrant may
    // be missing from what this phone knows.
    if (crewOf(this.open.current).some(isInside))
      throw new UserError(
        'Not cancelled: not everyone is out yet. Record each exit ("AE Exited"), or terminate the permit.',
      );
    if (mayMissEntrant(this.open.current))
      throw new UserError("Can't tell whether everyone is out. Please try again.");
  }
}
