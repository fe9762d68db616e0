/*
 * Hosts the site position field and prints its value as JSON. The field is bound both ways, so the
 * output follows each site it reports.
 */
import { JsonPipe } from '@angular/common';
import { ScreenComponent } from '../src/app/core/ui/screen.component';
import { Component, signal } from '@angular/core';
import type { Site } from '../src/app/places/site';
import { SiteLocationComponent } from '../src/app/places/site-location.component';

/** The position of a site, and what the screen gets of it. */
@Component({
  imports: [JsonPipe, SiteLocationComponent, ScreenComponent],
  template: `
    <app-screen heading="Site">
      <section class="card"><app-site-location [(site)]="site" /></section>
      <output>{{ site() | json }}</output>
    </app-screen>
  `,
})
export class SiteLocationWorkbenchPage {
  /**
   * Undefined means that no site has been set, which is how the page starts.
   */
  protected readonly site = signal<Site | undefined>(undefined);
}
