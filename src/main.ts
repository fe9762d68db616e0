import { provideZonelessChangeDetection } from '@angular/core';
import { bootstrapApplication } from '@angular/platform-browser';
import {
  type Routes,
  provideRouter,
  withComponentInputBinding,
  withEnabledBlockingInitialNavigation,
  withRouterConfig,
} from '@angular/router';
import { AppComponent } from './app/app.component';
import { unlessBackIsBlocked } from './app/core/ui/back.service';
import { LandingPage } from './app/home/landing.page';

/** The first screen, and all others, which it doesn't wait for. */
const screens: Routes = [
  { path: '', pathMatch: 'full', redirectTo: 'landing' },
  { path: 'landing', component: LandingPage },
  { path: '', loadChildren: () => import('./app/app.routes').then((m) => m.routes) },
];
const routes: Routes = [
  { path: '', canActivate: [unlessBackIsBlocked], runGuardsAndResolvers: 'always', children: screens },
];

bootstrapApplication(AppComponent, {
  providers: [
    provideZonelessChangeDetection(),
    provideRouter(
      routes,
      withComponentInputBinding(),
      withEnabledBlockingInitialNavigation(),
      // Restores the browser's history after a blocked "Back".
      withRouterConfig({ canceledNavigationResolution: 'computed' }),
    ),
  ],
}).catch((error) => console.error(error));
