import { Component, inject } from '@angular/core';
import { TabShellComponent } from '../core/ui/tab-shell.component';
import { FaceRecognitionService } from '../photos/face-recognition.service';
import { OpenRecord } from '../records/open-record';
import { ownLanding } from '../sign-in/own-landing';
import { SIGN_IN_MODULES } from '../sign-in/sign-in-modules';
import { OpenSiteChecklistService } from './open-site-checklist';

/** The frame of the site checklists. */
@Component({
  selector: 'app-tabs-ss',
  imports: [TabShellComponent],
  providers: [OpenSiteChecklistService, { provide: OpenRecord, useExisting: OpenSiteChecklistService }],
  template: `<app-tab-shell [home]="home()" signIn="/landing-ss" (exited)="faces.loggedOut()" />`,
})
export class TabsSsPage {
  protected readonly faces = inject(FaceRecognitionService);
  protected readonly home = ownLanding(SIGN_IN_MODULES.siteChecklists);
}
