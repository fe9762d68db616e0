/*
 * Shows the recorded part of one role above a warning-worthy form and scrolls to the warning. The
 * sections come from the open permit's record, and are rebuilt when the record, the role or the
 * loaded sign changes.
 */
import { Component, ElementRef, afterRenderEffect, computed, inject, input } from '@angular/core';
import { partsOf } from '../confined-work/confined-space-work';
import { isEquivalent } from '../core/merging';
import { OpenPermitService } from '../permits/open-permit';
import { RecordSectionsComponent } from '../records/record-sections.component';
import { loadSign } from './recorded-part.component';
import { RECORDED_PARTS } from './recorded-parts';

/** Warns that this part of the permit is already recorded, and shows it: submitting the form replaces it. */
@Component({
  selector: 'app-recorded-meanwhile',
  imports: [RecordSectionsComponent],
  template: `
    <p class="warning" role="alert">
      This part has already been recorded. Submitting replaces it, so check it first.
    </p>
    <app-record-sections [sections]="sections()" />
  `,
  styles: `
    :host {
      display: contents;
    }
    .warning {
      scroll-margin-top: 16px;
    }
  `,
})
export class RecordedMeanwhileComponent {
  private readonly open = inject(OpenPermitService);
  readonly role = input.required<'AGT' | 'SP'>();
  /**
   * Only the stand-by person's part contains a sign, so for the gas tester there is no permit to
   * load one from.
   */
  private readonly sign = loadSign(() => (this.role() === 'SP' ? this.open.record : undefined));
  protected readonly sections = computed(() =>
    RECORDED_PARTS[this.role()](this.open.record, { userId: '', sign: this.sign.value() }),
  );

  /**
   * The equality test keeps the old value when a reload brings equivalent parts, so the page
   * doesn't jump without a change.
   */
  private readonly recorded = computed(() => partsOf(this.open.record), { equal: isEquivalent });

  constructor() {
    const { nativeElement } = inject<ElementRef<HTMLElement>>(ElementRef);
    // Shows the warning again each time the recorded parts change.
    afterRenderEffect(() => {
      // Read only to make the effect depend on it.
      this.recorded();
      // The host has `display: contents` and therefore no box to scroll to, so the warning
      // paragraph is the target.
      nativeElement.firstElementChild!.scrollIntoView();
    });
  }
}
