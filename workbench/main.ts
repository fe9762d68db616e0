import { Component, provideZonelessChangeDetection } from '@angular/core';
import { bootstrapApplication } from '@angular/platform-browser';
import {
  RouterLink,
  RouterOutlet,
  type Routes,
  provideRouter,
  withComponentInputBinding,
} from '@angular/router';
import { IonApp } from '@ionic/angular/ion-app';
import { SETTINGS } from '../src/app/core/settings';
import '../src/app/core/ui/ionic';
import { FaceRecognitionService } from '../src/app/photos/face-recognition.service';
import { environment } from '../src/environments/environment';
import { signedInAs } from './signed-in';

/** The shared pieces of the client, each in all its states: to look at, and for tests of a piece alone. */
const pieces: Routes = [
  { path: 'theme', loadComponent: () => import('./theme.page').then((m) => m.ThemeWorkbenchPage) },
  {
    path: 'photos',
    canActivate: [signedInAs('aminah', 'ES', 1)],
    loadComponent: () => import('./photos.page').then((m) => m.PhotosWorkbenchPage),
  },
  {
    path: 'faces',
    canActivate: [signedInAs('aminah', 'ES', 1)],
    loadComponent: () => import('./faces.page').then((m) => m.FacesWorkbenchPage),
  },
  {
    path: 'faces-unchecked',
    providers: [
      FaceRecognitionService,
      { provide: SETTINGS, useValue: { ...environment, enableFaceRecognition: false } },
    ],
    loadComponent: () => import('./faces.page').then((m) => m.FacesWorkbenchPage),
  },
  {
    path: 'profile',
    canActivate: [signedInAs('aminah', 'ES', 1)],
    loadComponent: () => import('./profile.page').then((m) => m.ProfileWorkbenchPage),
  },
  {
    path: 'field-team',
    canActivate: [signedInAs('aminah', 'ES', 1)],
    loadComponent: () => import('./field-team.page').then((m) => m.FieldTeamWorkbenchPage),
  },
  {
    path: 'pi-modal',
    loadComponent: () => import('./pi-modal.page').then((m) => m.PiModalWorkbenchPage),
  },
  {
    path: 'copy-switch',
    canActivate: [signedInAs('aminah', 'ES', 1)],
    loadComponent: () => import('./copy-switch.page').then((m) => m.CopySwitchWorkbenchPage),
  },
  {
    path: 'division-cascade',
    canActivate: [signedInAs('aminah', 'ES', 1)],
    loadComponent: () => import('./division-cascade.page').then((m) => m.DivisionCascadeWorkbenchPage),
  },
  {
    path: 'project-number',
    canActivate: [signedInAs('aminah', 'ES', 1)],
    loadComponent: () => import('./project-number.page').then((m) => m.ProjectNumberWorkbenchPage),
  },
  {
    path: 'gas-readings',
    loadComponent: () => import('./gas-readings.page').then((m) => m.GasReadingsWorkbenchPage),
  },
  {
    path: 'role-landing',
    canActivate: [signedInAs('aminah', 'ES', 1)],
    loadComponent: () => import('./role-landing.page').then((m) => m.RoleLandingWorkbenchPage),
  },
  {
    path: 'role-rows',
    canActivate: [signedInAs('aminah', 'ES', 1)],
    loadComponent: () => import('./role-rows.page').then((m) => m.RoleRowsWorkbenchPage),
  },
  {
    path: 'company-project-number',
    canActivate: [signedInAs('aminah', 'ES', 1)],
    loadComponent: () =>
      import('./company-project-number.page').then((m) => m.CompanyProjectNumberWorkbenchPage),
  },
  {
    path: 'site-location',
    loadComponent: () => import('./site-location.page').then((m) => m.SiteLocationWorkbenchPage),
  },
];

@Component({
  selector: 'app-workbench',
  imports: [RouterLink],
  template: `
    @for (piece of pieces; track piece.path) {
      <p>
        <a class="link" [routerLink]="'/' + piece.path">{{ piece.path }}</a>
      </p>
    }
  `,
})
class WorkbenchPage {
  protected readonly pieces = pieces;
}

@Component({
  selector: 'app-root',
  imports: [IonApp, RouterOutlet],
  template: `<ion-app><router-outlet /></ion-app>`,
})
class WorkbenchComponent {}

bootstrapApplication(WorkbenchComponent, {
  providers: [
    provideZonelessChangeDetection(),
    provideRouter([{ path: '', component: WorkbenchPage }, ...pieces], withComponentInputBinding()),
  ],
}).catch((error) => console.error(error));
