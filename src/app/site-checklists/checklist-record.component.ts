/*
 * Shows the open checklist for reading: a card with its number and status, then the sections that
 * `recordedSiteChecklist` derives from the record. The component has no inputs; the record comes
 * from `OpenSiteChecklistService.current`. A checklist without a number is titled by its type
 * instead.
 */
import { TitleCasePipe } from '@angular/common';
import { Component, computed, inject } from '@angular/core';
import { RecordSectionsComponent } from '../records/record-sections.component';
import { typeName } from './checklist';
import { OpenSiteChecklistService } from './open-site-checklist';
import { recordedSiteChecklist } from './recorded-site-checklist';

/** The whole content of the open checklist, to read or to decide on. */
@Component({
  selector: 'app-checklist-record',
  imports: [RecordSectionsComponent, TitleCasePipe],
  template: `
    @let checklist = open.current;
    <section class="card">
      <div class="row">
        <h2 class="title">{{ checklist.checklist_number || typeName(checklist.checklist_type) }}</h2>
        <span class="chip {{ checklist.checklist_status }}">{{
          checklist.checklist_status | titlecase
        }}</span>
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
  protected readonly open = inject(OpenSiteChecklistService);
  /**
   * A template reaches only the members of its class, so the imported function needs this field.
   */
  protected readonly typeName = typeName;
  protected readonly sections = computed(() => recordedSiteChecklist(this.open.current));
}
