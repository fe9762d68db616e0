import { Component, booleanAttribute, computed, inject, input } from '@angular/core';
import { AuthService } from '../core/session/auth.service';
import { addressQuery } from '../core/ui/address';
import type { Loadable } from '../core/ui/loadable';
import { RefresherComponent } from '../core/ui/refresher.component';
import { ScreenComponent } from '../core/ui/screen.component';
import { UpdatedComponent } from '../core/ui/updated.component';
import { WaitingComponent } from '../core/ui/waiting.component';
import { WarningsComponent } from '../core/ui/warnings.component';
import { ProfileComponent } from '../people/profile.component';
import { ROLE_TITLES } from '../people/role-titles';
import { InsideComponent } from './inside.component';
import { OpenPermitService } from './open-permit';
import { PermitHeaderComponent } from './permit-header.component';

/**
 * The frame of a screen about the permit that the address names: the signed-in user, the permit, and the screen's content.
 * The default heading is the user's role. Content marked `header` is shown below the permit's dates, `footer` in the footer.
 */
@Component({
  selector: 'app-permit-screen',
  imports: [
    InsideComponent,
    PermitHeaderComponent,
    ProfileComponent,
    RefresherComponent,
    ScreenComponent,
    UpdatedComponent,
    WaitingComponent,
    WarningsComponent,
  ],
  template: `
    <app-screen [heading]="title()" [about]="open.name() || (permitNo() ?? '')" settings>
      <app-updated [of]="loads()" [risk]="open.risk()" expires />
      <app-refresher [of]="loads()" />
      <app-warnings role="alert" [of]="open.dangers()" />
      <app-inside [of]="open.inside()" />
      <app-profile [highRisk]="highRisk()" />
      <app-waiting what="The permit" [of]="permit" />
      @if (permit.value(); as shown) {
        <app-permit-header [permit]="shown"><ng-content select="[header]" /></app-permit-header>
      }
      <ng-content />
      <ng-content footer select="[footer]" />
    </app-screen>
  `,
})
export class PermitScreenComponent {
  readonly heading = input<string>();
  readonly highRisk = input(false, { transform: booleanAttribute });
  private readonly role = inject(AuthService).loginRole;
  protected readonly title = computed(() => this.heading() ?? ROLE_TITLES[this.role()] ?? '');
  protected readonly open = inject(OpenPermitService);
  protected readonly permit = this.open.permit;
  /** Other data on the screen, which is reloaded with the permit. */
  readonly also = input<Loadable<unknown>[]>([]);
  protected readonly loads = computed(() => [this.permit, ...this.also()]);
  /** The permit's number from the list. It is shown until the permit has loaded, so that the user doesn't end the wrong one. */
  protected readonly permitNo = addressQuery('permitNo');
}
