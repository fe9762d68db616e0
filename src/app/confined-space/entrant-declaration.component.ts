import { Component, inject, input } from '@angular/core';
import { AuthService } from '../core/session/auth.service';
import { ScreenComponent } from '../core/ui/screen.component';
import { ProfileComponent } from '../people/profile.component';
import { PermitContextService } from '../permits/permit-context.service';

/** The frame of what an entrant declares: the `title`, for which order, who he is, and below that what is put inside. */
@Component({
  selector: 'app-entrant-declaration',
  imports: [ProfileComponent, ScreenComponent],
  template: `
    <app-screen heading="Authorised Entrant">
      <app-profile />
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
    </app-screen>
  `,
})
export class EntrantDeclarationComponent {
  readonly title = input.required<string>();
  readonly orderLabel = input.required<string>();
  protected readonly user = inject(AuthService).currentUserHR()?.user;
  protected readonly order =
    inject(PermitContextService).selectedActivePermit()?.permit_forms?.permit_form_project_details
      ?.project_title;
}
