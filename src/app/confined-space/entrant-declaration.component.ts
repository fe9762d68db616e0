/*
 * Lays out the card that an entrant's declaration screens share, inside the permit form. The order
 * and the user are read once, when the component is created, so a later reload of the permit
 * doesn't change them here. The title, the label and the content come from the screen that uses
 * it.
 */
import { Component, inject, input } from '@angular/core';
import { AuthService } from '../core/session/auth.service';
import { ORDER_NUMBER } from '../orders/project-number';
import { ROLE_TITLES } from '../people/role-titles';
import { OpenPermitService } from '../permits/open-permit';
import { PermitFormComponent } from '../permits/permit-form.component';

/**
 * The frame of an entrant's declaration: its `title`, the order, the entrant, and the content. Content marked `footer` stays
 * below it.
 */
@Component({
  selector: 'app-entrant-declaration',
  imports: [PermitFormComponent],
  template: `
    <app-permit-form [heading]="heading">
      <section class="card">
        <h2 class="title">{{ title() }}</h2>
        <div>
          <p class="note">{{ orderLabel() }}</p>
          <p>{{ order }}</p>
        </div>
        <div>
          <p class="note">Name</p>
          <p>{{ user?.full_name || user?.email }}</p>
        </div>
        <div>
          <p class="note">Passport / IC Number</p>
          <p>{{ user?.ic || '8888888' }}</p>
        </div>
        <ng-content />
      </section>
      <ng-content footer select="[footer]" />
    </app-permit-form>
  `,
})
export class EntrantDeclarationComponent {
  readonly title = input.required<string>();
  /**
   * Changes the label alone: the value below it stays the project title from the permit.
   */
  readonly orderLabel = input(ORDER_NUMBER);
  protected readonly heading = ROLE_TITLES.AE;
  /**
   * May be undefined, so the template reads it with `?.`. An empty full name falls back to the
   * email.
   */
  protected readonly user = inject(AuthService).currentUserHR()?.user;
  protected readonly order =
    inject(OpenPermitService).record.permit_forms?.permit_form_project_details?.project_title;
}
