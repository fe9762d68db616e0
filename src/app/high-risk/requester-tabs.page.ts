/*
 * Frames the Requestor's screens with a search and, while a draft is open, a button to delete it.
 * It provides its own OpenPermitService, so the frame and the components within it share one open
 * permit, and the button follows from that permit's status.
 */
import { Component, computed, inject } from '@angular/core';
import { ActivatedRoute, Router } from '@angular/router';
import { IonIcon } from '@ionic/angular/ion-icon';
import { UnsentService } from '../core/session/unsent.service';
import { DialogsService } from '../core/ui/dialogs.service';
import { QuestionsService } from '../core/ui/questions.service';
import { TabShellComponent } from '../core/ui/tab-shell.component';
import { EsSearchComponent } from '../people/es-search.component';
import { FaceRecognitionService } from '../photos/face-recognition.service';
import { OpenPermitService } from '../permits/open-permit';
import { HighRiskPermitsService } from './high-risk-permits.service';

const HOME = '/requester';

/** The frame of the Requestor's screens: he searches people here, and leaves or deletes the draft on screen. */
@Component({
  selector: 'app-requester-tabs',
  imports: [IonIcon, TabShellComponent],
  providers: [OpenPermitService],
  template: `
    <app-tab-shell
      [home]="home"
      signIn="/landing-hr"
      [exitsAtOnce]="exitsAtOnce"
      (exited)="faces.loggedOut()"
    >
      <button (click)="search()"><ion-icon name="search-outline" />Search</button>
      @if (draft(); as draft) {
        <button (click)="askToDelete(draft._id)"><ion-icon name="trash-outline" />Delete</button>
      }
    </app-tab-shell>
  `,
})
export class RequesterTabsPage {
  private readonly dialogs = inject(DialogsService);
  private readonly permits = inject(HighRiskPermitsService);
  private readonly questions = inject(QuestionsService);
  private readonly router = inject(Router);
  private readonly unsent = inject(UnsentService);
  protected readonly faces = inject(FaceRecognitionService);
  protected readonly home = HOME;
  /**
   * Read once, when the frame is created. A route without this entry counts as false.
   */
  protected readonly exitsAtOnce: boolean = !!inject(ActivatedRoute).snapshot.data['exitsAtOnce'];

  private readonly open = inject(OpenPermitService).permit;
  /**
   * Undefined while no permit is open or the open one is past the draft stage, which hides
   * "Delete". Otherwise the template takes the id to delete from here.
   */
  protected readonly draft = computed(() => {
    const record = this.open.value()?.record;
    return record?.permit_status === 'DRAFT' ? record : undefined;
  });

  protected search(): void {
    void this.dialogs.open(EsSearchComponent, { heading: 'High Risk', byCertificate: true });
  }

  /**
   * Nothing happens unless the user confirms. The deletion isn't awaited, so a slow connection
   * doesn't hold him on the draft, and the catch keeps a failure from surfacing as an unhandled
   * rejection.
   */
  protected async askToDelete(permitId: string): Promise<void> {
    const message = 'Are you sure to delete this permit application?';
    if (!(await this.questions.ask({ header: 'Confirm!', message, confirm: 'Ok' }))) return;
    // No list shows a draft: one that can't be deleted does no harm.
    this.permits.deleteRequestorCurrentPermit(permitId).catch(() => undefined);
    this.unsent.giveUp();
    // The address is replaced, so that going back doesn't lead to the draft that was just deleted.
    await this.router.navigateByUrl(HOME, { replaceUrl: true });
  }
}
