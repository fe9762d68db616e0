import { Component, inject, input, signal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { LinksService } from '../core/device/links.service';
import { action } from '../core/ui/action';
import { FoldComponent } from '../core/ui/fold.component';
import { ContactComponent } from '../people/contact.component';
import type { Person } from '../people/person';
import { EvidenceComponent } from '../photos/evidence.component';
import type { ObjectDetection } from '../photos/photo';
import { isUnrecognised } from '../photos/recognition';

/** One thing that a permit's record says. */
export interface Detail {
  /** Stands above this detail and those that follow. */
  group?: string;
  label: string;
  /** A word beside the label. */
  value?: string;
  lines?: (string | undefined)[];
  warning?: string;
  /** One photo or several, as the record has them. */
  photos?: string | string[] | null;
  /** Also while its section is closed: who decides has to look at it. */
  inSight?: boolean;
  /** Over the enlarged photo, if it isn't the label. */
  title?: string;
  found?: ObjectDetection[] | null;
  /** What should be on the photo, if it isn't the label. */
  object?: string;
  place?: { lat: number | string; long: number | string };
  /** Somebody who can be called. */
  contact?: Person;
}

export interface Section {
  heading: string;
  /** What is in it, in a line. Such a section stays closed until it is wanted. */
  summary?: string;
  /** More about it, for whoever asks. */
  info?: string | null;
  details: Detail[];
}

/** What a record says, section by section, with its photos and places. */
@Component({
  selector: 'app-record-sections',
  imports: [ContactComponent, EvidenceComponent, FoldComponent, IonIcon],
  templateUrl: './record-sections.component.html',
  styleUrl: './record-sections.component.css',
})
export class RecordSectionsComponent {
  private readonly links = inject(LinksService);
  readonly sections = input.required<Section[]>();
  protected readonly opened = signal<readonly string[]>([]);
  protected readonly warningsOf = warningsOf;
  protected readonly inSight = ({ details }: Section) => details.filter(({ inSight }) => inSight);

  protected readonly openMap = action(
    ({ lat, long }: NonNullable<Detail['place']>) => this.links.openMap(lat, long),
    { overlay: false },
  );

  protected toggle({ heading }: Section): void {
    this.opened.update((opened) =>
      opened.includes(heading) ? opened.filter((other) => other !== heading) : [...opened, heading],
    );
  }
}

/** Nobody has to open a section to learn what is wrong in it. */
function warningsOf({ heading, details }: Section): string[] {
  const wrong = details.filter(({ warning, found }) => warning || isUnrecognised(found));
  if (wrong.length > 3) return [`${wrong.length} things to check`];
  return wrong.map(({ label, warning = 'Unrecognised' }) =>
    label === heading ? warning : `${label}: ${warning}`,
  );
}
