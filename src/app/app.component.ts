import { CUSTOM_ELEMENTS_SCHEMA, Component } from '@angular/core';
import { RouterOutlet } from '@angular/router';
import { ShellComponent } from './shell.component';

/** Shows the screens. Everything else is loaded after the first one. */
@Component({
  selector: 'app-root',
  imports: [RouterOutlet, ShellComponent],
  template: `
    <ion-app>
      <!-- Ionic needs this id to hide the screen from screen readers while a dialog is open. -->
      <div id="ion-view-container-root" class="ion-page"><router-outlet /></div>
      @defer {
        <app-shell />
      }
    </ion-app>
  `,
  // The shell defines `ion-app`.
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
})
export class AppComponent {}
