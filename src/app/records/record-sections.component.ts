import { Component, inject, input, signal } from '@angular/core';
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

  /** Identifies a section: several may have the same heading. */
  protected keyOf(section: Section): string {
    const twins = this.sections().filter(({ heading }) => heading === section.heading);
    return `${section.heading} ${twins.indexOf(section)}`;
  }

  protected toggle(key: string): void {
    this.opened.update((opened) => toggled(opened, key));
  }
}
