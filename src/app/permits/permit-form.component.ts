import { Component, booleanAttribute, computed, inject, input } from '@angular/core';
import { timeText } from '../core/dates';
import { MinuteClockService } from '../core/device/minute-clock.service';
import { ScreenComponent } from '../core/ui/screen.component';
import { UpdatedComponent } from '../core/ui/updated.component';
import { WarningsComponent } from '../core/ui/warnings.component';
import { ProfileComponent } from '../people/profile.component';
import { rejectionOf } from './comments';
import { InsideComponent } from './inside.component';
import { OpenPermitService } from './open-permit';

/**
 * The frame of a permit's form: the signed-in user, the permit, and why it was sent back. Content marked `footer` stays below
 * the form.
 */
@Component({
  selector: 'app-permit-form',
  imports: [InsideComponent, ProfileComponent, ScreenComponent, UpdatedComponent, WarningsComponent],
  template: `
    <app-screen settings [heading]="heading()" [about]="about()">
      @if (open.risk()) {
        <app-updated [of]="[open.permit]" [risk]="open.risk()" expires />
      }
      <app-warnings role="alert" [of]="open.dangers()" />
      <app-inside [of]="open.inside()" />
      <app-profile [highRisk]="highRisk()" />
      @if (open.task; as task) {
        <h2 class="title">{{ task }}</h2>
      }
      @for (reason of rejection(); track $index) {
        <p class="warning">{{ reason }}</p>
      }
      <ng-content />
      <ng-content footer select="[footer]" />
    </app-screen>
  `,
})
export class PermitFormComponent {
  readonly heading = input.required<string>();
  readonly highRisk = input(false, { transform: booleanAttribute });
  protected readonly open = inject(OpenPermitService);
  private readonly now = inject(MinuteClockService).now;
  /**
   * The permit's name, after its age if it is stale. Only about running work, this has a line of its own: it would push the first
   * field out of view.
   */
  protected readonly about = computed(() => {
    const { isStale, updatedAt } = this.open.permit;
    const age =
      isStale() && !this.open.risk() ? `Not updated since ${timeText(updatedAt(), this.now())}` : '';
    return [age, this.open.name()].filter(Boolean).join(' · ');
  });
  protected readonly rejection = computed(() => rejectionOf(this.open.record));
}
