import { Component, effect, input, output, signal } from '@angular/core';
import { IonRefresher } from '@ionic/angular/ion-refresher';
import { IonRefresherContent } from '@ionic/angular/ion-refresher-content';
import type { Load } from './load';

/** Loads lists again when the screen is pulled down. Stands anywhere inside `<app-screen>`. */
@Component({
  selector: 'app-refresher',
  imports: [IonRefresher, IonRefresherContent],
  template: `
    <ion-refresher slot="fixed" (ionRefresh)="reload($event.target)">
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
  readonly of = input.required({
    transform: (loads: Load<unknown> | Load<unknown>[]) => [loads].flat(),
  });
  readonly refreshed = output();
  private readonly pulled = signal<HTMLIonRefresherElement | undefined>(undefined);

  constructor() {
    effect(() => {
      if (!this.of().some((list) => list.loading())) void this.pulled()?.complete();
    });
  }

  protected reload(pulled: HTMLIonRefresherElement): void {
    for (const list of this.of()) list.reload();
    this.pulled.set(pulled);
    this.refreshed.emit();
  }
}
