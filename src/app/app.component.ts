import { CUSTOM_ELEMENTS_SCHEMA, Component } from '@angular/core';
import { RouterOutlet } from '@angular/router';
import { ShellComponent } from './shell.component';

/** The screens. What stands and runs beside them is loaded once the first one is there. */
@Component({
  selector: 'app-root',
  imports: [RouterOutlet, ShellComponent],
  template: `
    <ion-app>
      <!-- Under this id Ionic hides the screen from screen readers while a dialog stands above it. -->
      <div id="ion-view-container-root" class="ion-page"><router-outlet /></div>
      @defer {
        <app-shell />
      }
    </ion-app>
  `,
  // ion-app comes to life with the shell.
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
})
export class AppComponent {}
