/*
 * Starts a small zoneless Ionic application whose one route shows a button and the number of times
 * it was pressed. It uses the router, the app shell and Ionic's button and content, but no service
 * and no request.
 */
import { Component, provideZonelessChangeDetection, signal } from '@angular/core';
import { bootstrapApplication } from '@angular/platform-browser';
import { RouterOutlet, provideRouter } from '@angular/router';
import { IonApp } from '@ionic/angular/ion-app';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { provideIonicAngular } from '@ionic/angular/provide';

/** An almost empty page of the same framework. `npm run bench` compares the home screen with it. */
@Component({
  selector: 'app-bare',
  imports: [IonButton, IonContent],
  template: `
    <ion-content>
      <p>Pressed {{ presses() }} times</p>
      <ion-button (click)="presses.set(presses() + 1)">Press</ion-button>
    </ion-content>
  `,
})
class BarePage {
  /**
   * A press reads the count and writes back one more, so three presses take it from 0 to 3.
   */
  protected readonly presses = signal(0);
}

@Component({
  selector: 'app-root',
  imports: [IonApp, RouterOutlet],
  template: `<ion-app><router-outlet /></ion-app>`,
})
class BareComponent {}

void bootstrapApplication(BareComponent, {
  providers: [
    provideZonelessChangeDetection(),
    provideRouter([{ path: '', component: BarePage }]),
    provideIonicAngular(),
  ],
});
