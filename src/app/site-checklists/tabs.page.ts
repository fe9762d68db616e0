import { Component, inject } from '@angular/core';
import { TabShellComponent } from '../core/ui/tab-shell.component';
import { FaceRecognitionService } from '../photos/face-recognition.service';
import { OpenRecord } from '../records/open-record';
import { ownLanding } from '../sign-in/own-landing';
import { SIGN_IN_MODULES } from '../sign-in/sign-in-modules';
import { OpenChecklistService } from './open-checklist';

/** The frame of the site checklists. */
@Component({
  selector: 'app-tabs-ss',
  imports: [TabShellComponent],
  providers: [OpenChecklistService, { provide: OpenRecord, useExisting: OpenChecklistService }],
  template: `<app-tab-shell [home]="home()" signIn="/landing-ss" (exited)="faces.loggedOut()" />`,
})
export class TabsSsPage {
  protected readonly faces = inject(FaceRecognitionService);
  protected readonly home = ownLanding(SIGN_IN_MODULES.siteChecklists);
}
