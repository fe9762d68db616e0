/*
 * Shows a record's sections and remembers which the user has toggled. The memory is a list of text
 * keys, not of section objects, so it still fits when a refresh passes in new objects through the
 * input. Warnings are worked out from each section's details when they are asked for, and a
 * detail's place is passed on to the device's map.
 */
import { Component, computed, inject, input, signal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { LinksService } from '../core/device/links.service';
import { toggled } from '../core/toggled';
import { action } from '../core/ui/action';
import { FoldComponent } from '../core/ui/fold.component';
import { ContactComponent } from '../people/contact.component';
import { EvidenceComponent } from '../photos/evidence.component';
import { type Detail, type Section, warningsIn } from './section';

/** A record's content, section by section, with its photos and places. */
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
  /**
   * The section's own warnings come first, then those of its details. Passing the heading avoids
   * saying it twice: under the heading "Status", a detail "Status" with the warning "Expired"
   * gives "Expired", not "Status: Expired".
   */
  protected readonly warningsOf = (section: Section) => [
    ...(section.warnings ?? []),
    ...warningsIn([section], section.heading),
  ];
  protected readonly alwaysVisible = ({ details }: Section) =>
    details.filter(({ alwaysVisible }) => alwaysVisible);

  protected readonly openMap = action(
    ({ lat, long }: NonNullable<Detail['place']>) => this.links.openMap(lat, long),
    { overlay: false },
  );

  /** Each section with a key that stays the same when the record is refreshed. Several sections may have the same heading. */
  protected readonly keyedSections = computed(() =>
    this.sections().map((section, index, sections) => {
      // Counts the sections before this one with the same heading: two called "Workers" get the
      // keys "Workers 0" and "Workers 1". The keys therefore depend on the order of sections that
      // share a heading.
      const earlier = sections.slice(0, index).filter(({ heading }) => heading === section.heading);
      return { section, key: `${section.heading} ${earlier.length}` };
    }),
  );

  protected toggle(key: string): void {
    this.opened.update((opened) => toggled(opened, key));
  }
}
