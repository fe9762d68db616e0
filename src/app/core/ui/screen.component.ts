import { Component, booleanAttribute, inject, input } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { MenuController } from '@ionic/angular/menu-controller';
import { PhoneService } from '../device/phone.service';
import { HeadingDirective } from './heading.directive';

/**
 * The frame of every screen and dialog: header, scrolling content, and content marked `footer` below it. With `settings`,
 * the header has a button for the side menu. With `logo`, it shows the logo, and only screen readers read the heading. The
 * footer is hidden while the keyboard is open.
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
  /** The name or number of the record, which stays visible while the user scrolls. */
  readonly about = input('');
  readonly settings = input(false, { transform: booleanAttribute });
  readonly logo = input(false, { transform: booleanAttribute });
  protected readonly menu = inject(MenuController);
  protected readonly phone = inject(PhoneService);
}
