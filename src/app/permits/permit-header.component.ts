import { TitleCasePipe } from '@angular/common';
import { Component, computed, input } from '@angular/core';
import { DateTextPipe } from '../core/ui/date-text.pipe';
import { type OpenPermit, companyOf } from './open-permit';

/** Names the permit that a screen is about. Its content, such as a countdown, is shown below. */
@Component({
  selector: 'app-permit-header',
  imports: [DateTextPipe, TitleCasePipe],
  template: `
    <section class="card">
      <div class="row">
        <h2 class="title">{{ permit().record.permit_number }}</h2>
        <span class="chip {{ status() }}">{{ status() | titlecase }}</span>
      </div>
      <p class="note">
        Company: <b>{{ company() }}</b>
      </p>
      <p class="note">
        Created: <time>{{ created() | dateText }}</time>
      </p>
      <ng-content />
    </section>
  `,
  styles: `
    .card {
      gap: 4px;
    }
    .row {
      min-height: 0;
    }
  `,
})
export class PermitHeaderComponent {
  readonly permit = input.required<OpenPermit>();
  protected readonly status = computed(() => this.permit().record.permit_status);
  /** The date that the user's list shows, except for Permit Issuers: their role assignment is newer than the permit. */
  protected readonly created = computed(() => {
    const { own, record } = this.permit();
    return (own && own.role !== 'PI' ? own : record).created_at;
  });
  protected readonly company = computed(() => companyOf(this.permit().record));
}
