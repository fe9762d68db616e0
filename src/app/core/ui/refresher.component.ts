/*
 * Runs the pull gesture for a screen: it tells the parent, refreshes the given loadables together,
 * and then closes the pull indicator.
 */
import { Component, inject, input, output } from '@angular/core';
import { IonRefresher } from '@ionic/angular/ion-refresher';
import { IonRefresherContent } from '@ionic/angular/ion-refresher-content';
import type { Loadable } from './loadable';
import { ToastsService } from './toasts.service';

/** Refreshes the screen when the user pulls it down. Goes anywhere inside `<app-screen>`. */
@Component({
  selector: 'app-refresher',
  imports: [IonRefresher, IonRefresherContent],
  template: `
    <ion-refresher slot="fixed" (ionRefresh)="refresh($event.target)">
      <ion-refresher-content pullingText="Pull to refresh" refreshingText="Refreshing..." />
    </ion-refresher>
  `,
  styles: `
    :host {
      width: 100%;
    }
  `,
  host: { slot: 'fixed' },
})
export class RefresherComponent {
  private readonly toasts = inject(ToastsService);
  readonly of = input.required<Loadable<unknown>[]>();
  readonly refreshed = output();

  protected async refresh(pulled: HTMLIonRefresherElement): Promise<void> {
    // Emitted before the loads start, so it doesn't mean that new data is there.
    this.refreshed.emit();
    try {
      // Rejects at the first failure, while the other loads run on. An empty list resolves at
      // once.
      await Promise.all(this.of().map((load) => load.refresh()));
    } catch (thrown) {
      void this.toasts.failure(thrown);
    } finally {
      // Without this, the indicator would keep spinning after a failure.
      void pulled.complete();
    }
  }
}
