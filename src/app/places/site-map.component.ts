import {
  Component,
  DestroyRef,
  ElementRef,
  ViewEncapsulation,
  afterRenderEffect,
  inject,
  input,
} from '@angular/core';
import { Map, icon, marker, tileLayer } from 'leaflet';
import type { Position } from '../core/device/position.service';
import { SETTINGS } from '../core/settings';

type Point = [latitude: number, longitude: number];
const COUNTRY: Point = [4.2105, 101.9758];
const COUNTRY_ZOOM = 9;
const SITE_ZOOM = 15;

/** A map of the country, or of the surroundings of a position. Use it in `@defer`, because it loads the map library. */
@Component({
  selector: 'app-site-map',
  template: '',
  styleUrl: './site-map.component.css',
  encapsulation: ViewEncapsulation.None,
})
export class SiteMapComponent {
  readonly position = input<Position>();

  constructor() {
    const { tileUrl, tileCredit } = inject(SETTINGS);
    const map = new Map(inject<ElementRef<HTMLElement>>(ElementRef).nativeElement);
    map.attributionControl.setPrefix(false);
    tileLayer(tileUrl, { maxZoom: SITE_ZOOM, attribution: tileCredit }).addTo(map);
    inject(DestroyRef).onDestroy(() => map.remove());

    const drawing = icon({ iconUrl: 'assets/site-marker.svg', iconSize: [40, 51], iconAnchor: [20, 50] });
    const here = marker(COUNTRY, { icon: drawing, alt: 'Site', interactive: false });
    afterRenderEffect(() => {
      const position = this.position();
      map.invalidateSize(); // The map was created before it had its size.
      if (!position) return void map.setView(COUNTRY, COUNTRY_ZOOM);
      const site: Point = [position.latitude, position.longitude];
      map.setView(site, SITE_ZOOM);
      here.setLatLng(site).addTo(map);
    });
  }
}
