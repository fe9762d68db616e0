import { Component } from '@angular/core';
import { RouterLink } from '@angular/router';
import { ScreenComponent } from './screen.component';

/** Stands for a module that this version of the client doesn't have. */
@Component({
  selector: 'app-not-built',
  imports: [RouterLink, ScreenComponent],
  template: `
    <app-screen heading="Not available yet">
      <section class="card">
        <p class="title">This part of Zuvo isn't built yet.</p>
        <a class="link" routerLink="/landing" replaceUrl>Back to the home screen</a>
      </section>
    </app-screen>
  `,
})
export class NotBuiltPage {}
