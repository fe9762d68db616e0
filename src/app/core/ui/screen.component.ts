import { Component, booleanAttribute, inject, input } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { MenuController } from '@ionic/angular/menu-controller';
import { PhoneService } from '../device/phone.service';
import { HeadingDirective } from './heading.directive';

/**
 * The frame of every screen and dialog: header, scrolling content, and what is marked with `footer` below it.
 * With `settings` the header has the gear that opens the side menu; with `logo` it shows the product's logo, and its
 * heading is only spoken. The footer makes room for the keyboard.
 */
@Component({
  selector: 'app-screen',
  imports: [HeadingDirective, IonContent, IonIcon],
  template: `
    <header class="bar">
      <div>
        <h1 appHeading>
          @if (logo()) {
            <img src="assets/logo.svg#on-blue" alt="" />
          }
          <span [class.unseen]="logo()">{{ heading() }}</span>
        </h1>
        @if (about()) {
          <p>{{ about() }}</p>
        }
      </div>
      @if (settings()) {
        <button class="icon" aria-label="Settings" (click)="menu.open()">
          <ion-icon name="settings-outline" />
        </button>
      }
    </header>
    <ng-content select="app-updated" />
    <ion-content>
      <ng-content select="app-refresher" />
      <div class="content"><ng-content /></div>
    </ion-content>
    @if (!phone.keyboardVisible()) {
      <ng-content select="[footer]" />
    }
  `,
  styles: `
    :host {
      display: flex;
      flex-direction: column;
      height: 100%;
    }
    ion-content {
      flex: 1;
      container-type: size;
    }
  `,
})
export class ScreenComponent {
  readonly heading = input.required<string>();
  /** Whose record it is, in sight however far one scrolls. */
  readonly about = input('');
  readonly settings = input(false, { transform: booleanAttribute });
  readonly logo = input(false, { transform: booleanAttribute });
  protected readonly menu = inject(MenuController);
  protected readonly phone = inject(PhoneService);
}
