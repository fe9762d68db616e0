import { Injectable, onIdle, provideZonelessChangeDetection } from '@angular/core';
import { bootstrapApplication } from '@angular/platform-browser';
import {
  type PreloadingStrategy,
  type Route,
  type Routes,
  provideRouter,
  withComponentInputBinding,
  withEnabledBlockingInitialNavigation,
  withPreloading,
  withRouterConfig,
} from '@angular/router';
import { type Observable, from, switchMap } from 'rxjs';
import { AppComponent } from './app/app.component';
import { unlessBackIsHeld } from './app/core/ui/back.service';
import { LandingPage } from './app/home/landing.page';

/** The first screen, and all others: they are fetched once it stands. */
const screens: Routes = [
  { path: '', pathMatch: 'full', redirectTo: 'landing' },
  { path: 'landing', component: LandingPage },
  { path: '', loadChildren: () => import('./app/app.routes').then((m) => m.routes) },
];
const routes: Routes = [
  { path: '', canActivate: [unlessBackIsHeld], runGuardsAndResolvers: 'always', children: screens },
];

/** Fetches all screens, but not before the first one stands. */
@Injectable({ providedIn: 'root' })
class PreloadWhenIdle implements PreloadingStrategy {
  private readonly idle = onIdle();

  preload(_route: Route, load: () => Observable<unknown>): Observable<unknown> {
    return from(this.idle).pipe(switchMap(load));
  }
}

bootstrapApplication(AppComponent, {
  providers: [
    provideZonelessChangeDetection(),
    provideRouter(
      routes,
      withPreloading(PreloadWhenIdle),
      withComponentInputBinding(),
      withEnabledBlockingInitialNavigation(),
      // What is refused leaves the browser's history as it was.
      withRouterConfig({ canceledNavigationResolution: 'computed' }),
    ),
  ],
}).catch((error) => console.error(error));
