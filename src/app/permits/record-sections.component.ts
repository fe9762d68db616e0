import { Component, inject, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { LinksService } from '../core/device/links.service';
import { action } from '../core/ui/action';
import { EvidenceComponent } from '../photos/evidence.component';
import type { ObjectDetection } from '../photos/photo';

/** One thing that a permit's record says. */
export interface Detail {
  label: string;
  lines?: (string | undefined)[];
  warning?: string;
  /** One photo or several, as the record has them. */
  photos?: string | string[] | null;
  found?: ObjectDetection[] | null;
  place?: { lat: number | string; long: number | string };
}

export interface Section {
  heading: string;
  details: Detail[];
}

/** What a permit's record says, section by section, with its photos and places. */
@Component({
  selector: 'app-record-sections',
  imports: [EvidenceComponent, IonIcon],
  template: `
    @for (section of sections(); track section.heading) {
      <section class="card">
        <h2 class="title">{{ section.heading }}</h2>
        @for (detail of section.details; track $index) {
          <app-evidence [label]="detail.label" [photos]="detail.photos" [found]="detail.found">
            <p [class.note]="detail.lines">{{ detail.label }}</p>
            @for (line of detail.lines; track $index) {
              <p>{{ line }}</p>
              @if ($first && detail.place; as place) {
                <button class="secondary" (click)="openMap(place)">
                  <span><ion-icon name="navigate-outline" /> Maps</span>
                </button>
              }
            }
            @if (detail.warning) {
              <p class="warning">{{ detail.warning }}</p>
            }
          </app-evidence>
        }
      </section>
    }
  `,
  styles: `
    :host {
      display: contents;
    }
    .secondary {
      margin-block: 8px;
    }
  `,
})
export class RecordSectionsComponent {
  private readonly links = inject(LinksService);
  readonly sections = input.required<Section[]>();

  protected readonly openMap = action(
    ({ lat, long }: NonNullable<Detail['place']>) => this.links.openMap(lat, long),
    { overlay: false },
  );
}
