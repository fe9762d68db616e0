/*
 * Starts an application that lists the workbench pages and opens each under its own path. The list
 * itself needs no session. The pages are children of a guarded route, which signs in and waits for
 * the stored drafts before a page is created. Their code is loaded only when they are opened.
 */
import { Component, inject, provideZonelessChangeDetection } from '@angular/core';
import { bootstrapApplication } from '@angular/platform-browser';
import { RouterLink, RouterOutlet, type Routes, provideRouter } from '@angular/router';
import { IonApp } from '@ionic/angular/ion-app';
import { AuthService } from '../src/app/core/session/auth.service';
import { FormDraftsService } from '../src/app/core/session/form-drafts.service';
import { SETTINGS } from '../src/app/core/settings';
import '../src/app/core/ui/ionic';
import { FaceRecognitionService } from '../src/app/photos/face-recognition.service';
import { environment } from '../src/environments/environment';

/** Shared components in states that no screen shows yet, or only after many steps: to look at, and to test separately. */
const pieces: Routes = [
  { path: 'theme', loadComponent: () => import('./theme.page').then((m) => m.ThemeWorkbenchPage) },
  { path: 'photos', loadComponent: () => import('./photos.page').then((m) => m.PhotosWorkbenchPage) },
  { path: 'faces', loadComponent: () => import('./faces.page').then((m) => m.FacesWorkbenchPage) },
  {
    path: 'faces-unchecked',
    providers: [
      FaceRecognitionService,
      { provide: SETTINGS, useValue: { ...environment, enableFaceRecognition: false } },
    ],
    // The providers above belong to this route's own injector. Listing the service there creates a
    // separate instance, whose settings are looked up in the same injector first, so the
    // switched-off face recognition stays limited to this path.
    loadComponent: () => import('./faces.page').then((m) => m.FacesWorkbenchPage),
  },
  { path: 'profile', loadComponent: () => import('./profile.page').then((m) => m.ProfileWorkbenchPage) },
  {
    path: 'field-team',
    loadComponent: () => import('./field-team.page').then((m) => m.FieldTeamWorkbenchPage),
  },
  {
    path: 'offline-parts',
    loadComponent: () => import('./offline-parts.page').then((m) => m.OfflinePartsWorkbenchPage),
  },
  { path: 'pi-modal', loadComponent: () => import('./pi-modal.page').then((m) => m.PiModalWorkbenchPage) },
  {
    path: 'member-picker',
    loadComponent: () => import('./member-picker.page').then((m) => m.MemberPickerWorkbenchPage),
  },
  {
    path: 'division-cascade',
    loadComponent: () => import('./division-cascade.page').then((m) => m.DivisionCascadeWorkbenchPage),
  },
  {
    path: 'project-number',
    loadComponent: () => import('./project-number.page').then((m) => m.ProjectNumberWorkbenchPage),
  },
  {
    path: 'company-project-number',
    loadComponent: () =>
      import('./company-project-number.page').then((m) => m.CompanyProjectNumberWorkbenchPage),
  },
];

/** Signs in before a component is shown, because the components send requests to the permit server. */
async function signIn(): Promise<boolean> {
  // Both services are injected before the first await, because the injection context is gone after
  // it.
  const [auth, formDrafts] = [inject(AuthService), inject(FormDraftsService)];
  await auth.login({
    username: 'aminah',
    password: 'Zuvo123',
    login_role: 'ES',
    permit_type: 1,
    mobile_brand: '',
    os_version: '',
    meta: '',
  });
  // Runs after the login, whose session it enters. If either call rejects, the guard fails and the
  // page isn't opened.
  await auth.enter();
  // Pages such as the field team create their drafts in field initializers, so the drafts service
  // has to be ready before the page is constructed.
  await formDrafts.ready;
  return true;
}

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
  /**
   * A template reaches only members of its class, so the constant is handed on through a field.
   */
  protected readonly pieces = pieces;
}

@Component({
  selector: 'app-root',
  imports: [IonApp, RouterOutlet],
  template: `<ion-app><router-outlet /></ion-app>`,
})
class WorkbenchComponent {}

// Two routes have an empty path. The first matches only the bare address, because of pathMatch
// full. The second uses up no part of the address, so it puts the guard in front of its children
// without changing their paths.
bootstrapApplication(WorkbenchComponent, {
  providers: [
    provideZonelessChangeDetection(),
    provideRouter([
      { path: '', pathMatch: 'full', component: WorkbenchPage },
      { path: '', canActivate: [signIn], children: pieces },
    ]),
  ],
}).catch((error) => console.error(error));
