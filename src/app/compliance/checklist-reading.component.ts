/*
 * Lays out the open checklist for reading: the projected content, the recorded details, the legend
 * and then the sections that the parent passes in. Its "Close" link replaces the current entry in
 * the browser's history, so going back doesn't return to this screen from the list.
 */
import { Component, computed, inject, input } from '@angular/core';
import { RouterLink } from '@angular/router';
import { ChecklistScreenComponent } from '../records/checklist-screen.component';
import { RecordSectionsComponent } from '../records/record-sections.component';
import type { Section } from '../records/section';
import { ownLanding } from '../sign-in/own-landing';
import { SIGN_IN_MODULES } from '../sign-in/sign-in-modules';
import { LegendComponent } from './legend.component';
import { OpenChecklistService } from './open-checklist';
import { recordedChecklist } from './recorded-checklist';

/**
 * A read-only checklist: its details, and below them the given sections. "Close" leads back to the user's own list. The
 * component's content stands above the details.
 */
@Component({
  selector: 'app-checklist-reading',
  imports: [LegendComponent, RecordSectionsComponent, RouterLink, ChecklistScreenComponent],
  template: `
    <app-checklist-screen heading="Details Checklist" [about]="open.name()">
      <ng-content />
      <app-record-sections [sections]="about()" />
      <app-legend />
      <app-record-sections [sections]="sections()" />
      <div class="footer" footer>
        <a class="secondary" [routerLink]="home()" [queryParams]="{ order: true }" replaceUrl>Close</a>
      </div>
    </app-checklist-screen>
  `,
})
export class ChecklistReadingComponent {
  protected readonly open = inject(OpenChecklistService);
  /**
   * Worked out once, when the component is created, for the compliance module.
   */
  protected readonly home = ownLanding(SIGN_IN_MODULES.compliance);
  readonly sections = input.required<Section[]>();
  /**
   * The record must be loaded before the template reads this, because the exclamation mark only
   * satisfies the type checker. The single section is wrapped in a list, as app-record-sections
   * takes several.
   */
  protected readonly about = computed(() => [recordedChecklist(this.open.record()!)]);
}
