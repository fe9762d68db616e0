/*
 * Lists each known answer code with its meaning on one line, separated by bars except after the
 * last, so a new entry in `ANSWERS` appears by itself.
 */
import { Component } from '@angular/core';
import { ANSWERS } from './assessment';

/** Explains the codes of the answers. */
@Component({
  selector: 'app-legend',
  template: `
    <p class="note">
      <b>Legend</b><br />
      @for (known of ANSWERS; track known.code) {
        <b>{{ known.code }}</b>: {{ known.meaning }}{{ $last ? '' : ' | ' }}
      }
    </p>
  `,
})
export class LegendComponent {
  protected readonly ANSWERS = ANSWERS;
}
