import { Component, computed, effect, inject, model, signal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { bestEffort } from '../core/api/timeouts';
import { MinuteClockService } from '../core/device/minute-clock.service';
import { type Position, PositionService } from '../core/device/position.service';
import { action } from '../core/ui/action';
import { CoordinateComponent } from './coordinate.component';
import { type Site, addressText } from './site';
import { SiteMapComponent } from './site-map.component';

/** Finds the work site by the phone's position, and shows it on a map, with its coordinate and address. */
@Component({
  selector: 'app-site-location',
  imports: [CoordinateComponent, IonIcon, SiteMapComponent],
  template: `
    <h2 class="title">Site Location (GPS)</h2>
    <button type="button" class="secondary" [disabled]="locate.busy()" (click)="locate()">
      <span><ion-icon name="locate-outline" /> Locate</span>
    </button>
    @defer (when wasRequested()) {
      <app-site-map [position]="fix()" />
    }
    <dl>
      <dt class="note">Coordinate</dt>
      <dd><app-coordinate [position]="site()" [searching]="locate.busy()" /></dd>
      <dt class="note">Address</dt>
      <dd>{{ address() }}</dd>
    </dl>
  `,
  styles: `
    :host {
      display: grid;
      gap: 12px;
    }
    dl {
      margin: 0;
    }
    dd {
      margin: 0 0 8px;
      overflow-wrap: anywhere;
    }
  `,
})
export class SiteLocationComponent {
  private readonly clock = inject(MinuteClockService);
  private readonly positions = inject(PositionService);
  readonly site = model<Site>();

  protected readonly wasRequested = signal(false);
  protected readonly fix = signal<Position | undefined>(undefined);
  /** The site whose address couldn't be looked up. The lookup is repeated when the page is opened again. */
  private readonly unknown = signal<Site | undefined>(undefined);
  private readonly isAwaited = computed(() => {
    const site = this.site();
    return !!site && site.address === undefined && site !== this.unknown();
  });
  protected readonly address = computed(() => {
    const site = this.site();
    if (!site) return '-';
    return this.isAwaited() ? 'Please wait...' : (site.address ?? 'No address found');
  });

  protected readonly locate = action(
    async () => {
      this.wasRequested.set(true);
      const position = await this.positions.locate();
      this.fix.set(position);
      this.site.set({ ...position, locatedAt: Date.now() });
    },
    { overlay: false },
  );

  /** The position or its address is being looked up. */
  readonly searching = computed(() => this.locate.busy() || this.isAwaited());

  constructor() {
    // A position expires like a declaration: on another day, the form may be continued elsewhere.
    effect(() => {
      const locatedAt = this.site()?.locatedAt;
      if (locatedAt && this.clock.isExpired(locatedAt)) this.site.set(undefined);
    });
    // The phone may have closed the page before the address was found.
    effect(() => {
      const site = this.site();
      if (site && site.address === undefined) void this.findAddress(site);
    });
  }

  /** Looks up a site's address. The site is valid without it. If the position has changed meanwhile, the result is ignored. */
  private async findAddress(position: Site): Promise<void> {
    const found = await bestEffort(this.positions.addresses(position));
    if (this.site() !== position) return;
    if (found) this.site.set({ ...position, address: found.length ? addressText(found[0]) : null });
    else this.unknown.set(position);
  }
}
