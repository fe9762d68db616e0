import { TitleCasePipe } from '@angular/common';
import { Component, computed, input } from '@angular/core';
import { RecordSectionsComponent } from '../records/record-sections.component';
import { type SsChecklistRecord, typeName } from './checklist';
import { recordedSiteChecklist } from './recorded-site-checklist';

/** A checklist, whole, for who reads it or decides on it. */
@Component({
  selector: 'app-checklist-record',
  imports: [RecordSectionsComponent, TitleCasePipe],
  template: `
    <section class="card">
      <div class="row">
        <h2 class="title">{{ checklist().checklist_number || typeName(checklist().checklist_type) }}</h2>
        <span class="chip {{ checklist().checklist_status }}">
          {{ checklist().checklist_status | titlecase }}
        </span>
      </div>
    </section>
    <app-record-sections [sections]="sections()" />
  `,
  styles: `
    :host {
      display: contents;
    }
  `,
})
export class ChecklistRecordComponent {
  readonly checklist = input.required<SsChecklistRecord>();
  protected readonly typeName = typeName;
  protected readonly sections = computed(() => recordedSiteChecklist(this.checklist()));
}
