import { Component, computed, inject, input } from '@angular/core';
import { DialogsService } from '../core/ui/dialogs.service';
import { loadable } from '../core/ui/loadable';
import { ScreenComponent } from '../core/ui/screen.component';
import { UpdatedComponent } from '../core/ui/updated.component';
import { WaitingComponent } from '../core/ui/waiting.component';
import { WarningsComponent } from '../core/ui/warnings.component';
import { ProfileComponent } from '../people/profile.component';
import type { OpenPermit } from '../permits/open-permit';
import { PermitHeaderComponent } from '../permits/permit-header.component';
import { PermitsService } from '../permits/permits.service';
import { dangersOf } from './crew';
import { RoleRowsComponent } from './role-rows.component';

/** A dialog with one permit and what its role holders have recorded. */
@Component({
  selector: 'app-permit-roles',
  imports: [
    PermitHeaderComponent,
    ProfileComponent,
    RoleRowsComponent,
    ScreenComponent,
    UpdatedComponent,
    WaitingComponent,
    WarningsComponent,
  ],
  template: `
    <app-screen heading="Permit to Work">
      <app-updated [of]="[permit]" />
      <app-warnings role="alert" [of]="dangers()" />
      <app-profile />
      <app-waiting what="The permit" [of]="permit" />
      @if (permit.value(); as open) {
        <app-permit-header [permit]="{ record: open.record }" />
      }
      <app-role-rows review [of]="permit" />
      <div class="footer" footer>
        <button class="primary" (click)="dialogs.close()">Close</button>
      </div>
    </app-screen>
  `,
})
export class PermitRolesComponent {
  readonly permitId = input.required<string>();
  protected readonly dialogs = inject(DialogsService);
  private readonly permits = inject(PermitsService);
  protected readonly permit = loadable(
    this.permitId,
    (id, before?: OpenPermit) => this.permits.getPermitWithRoles(id, before),
    { isLive: true },
  );
  protected readonly dangers = computed(() => dangersOf(this.permit.value()));
}
