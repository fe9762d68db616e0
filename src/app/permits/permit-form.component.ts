import { Component, booleanAttribute, inject, input } from '@angular/core';
import { ScreenComponent } from '../core/ui/screen.component';
import { ProfileComponent } from '../people/profile.component';
import { OpenPermitService } from './open-permit';

/** The frame of a permit's form: who fills it in, and for which permit. What is marked `footer` stands below it. */
@Component({
  selector: 'app-permit-form',
  imports: [ProfileComponent, ScreenComponent],
  template: `
    <app-screen settings [heading]="heading()" [about]="open.name()">
      <app-profile [highRisk]="highRisk()" />
      @if (open.task; as task) {
        <h2 class="title">{{ task }}</h2>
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
}
