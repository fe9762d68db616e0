import { Component } from '@angular/core';
import { ANSWERS } from './assessment';

/** What the answers' codes mean. */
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
