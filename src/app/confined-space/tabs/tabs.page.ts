import { Component, inject } from '@angular/core';
import { Router } from '@angular/router';
import { IonIcon } from '@ionic/angular';
import { action } from '../../core/ui/action';
import { DialogsService } from '../../core/ui/dialogs.service';
import { QuestionsService } from '../../core/ui/questions.service';
import { TabShellComponent } from '../../core/ui/tab-shell.component';
import { EsSearchComponent } from '../../people/es-search.component';
import { PermitsService } from '../../permits/permits.service';
import { FaceRecognitionService } from '../../photos/face-recognition.service';

/** The frame of the confined-space module. Only the Entry Supervisor searches people, drops drafts and cancels permits. */
@Component({
  selector: 'app-tabs',
  imports: [IonIcon, TabShellComponent],
  template: `
    <app-tab-shell #shell signIn="/landing-cs" (exited)="faces.loggedOut()">
      @if (shell.home === '/tabs/es-landing') {
        <button (click)="search()"><ion-icon name="search-outline" />Search</button>
        @if (status() === '') {
          <button (click)="drop(shell.home)"><ion-icon name="trash-outline" />Delete</button>
        } @else if (status() !== 'landing') {
          <button [disabled]="status() === 'APPROVED' || cancel.busy()" (click)="askToCancel(shell.home)">
            <ion-icon name="close-circle-outline" />Cancel
          </button>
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
  protected readonly faces = inject(FaceRecognitionService);
  /** The status of the permit on screen, "landing" on the list, nothing for a draft. */
  protected readonly status = this.permits.permitStatus;

  protected search(): void {
    void this.dialogs.open(EsSearchComponent);
  }

  /** A draft is left behind, not deleted: the server keeps it. */
  protected async drop(landing: string): Promise<void> {
    await this.router.navigateByUrl(landing, { replaceUrl: true });
  }

  protected async askToCancel(landing: string): Promise<void> {
    const isSure = await this.questions.ask({
      header: 'Are you sure to Cancel?',
      message: 'If you select Confirm then the permit will be cancel else select No to continue',
      cancel: 'No',
    });
    if (isSure) await this.cancel(landing);
  }

  protected readonly cancel = action(
    async (landing: string) => {
      await this.permits.cancelPermit(this.permits.permitIdCancel());
      await this.router.navigateByUrl(landing, { replaceUrl: true });
    },
    { words: 'permit' },
  );
}
