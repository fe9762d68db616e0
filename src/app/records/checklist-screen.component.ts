import { Component, inject, input } from '@angular/core';
import { RefresherComponent } from '../core/ui/refresher.component';
import { ScreenComponent } from '../core/ui/screen.component';
import { UpdatedComponent } from '../core/ui/updated.component';
import { ProfileComponent } from '../people/profile.component';
import { OpenRecord } from './open-record';

/**
 * The frame of a checklist's screens: the signed-in user, the checklist, and when it was updated. Content marked `footer`
 * stays below it.
 */
@Component({
  selector: 'app-checklist-screen',
  imports: [ProfileComponent, RefresherComponent, ScreenComponent, UpdatedComponent],
  template: `
    <app-screen settings [heading]="heading()" [about]="about()">
      <app-updated [of]="[checklist]" [risk]="risk()" />
      <app-refresher [of]="[checklist]" />
      <app-profile />
      <ng-content />
      <ng-content footer select="[footer]" />
    </app-screen>
  `,
})
export class ChecklistScreenComponent {
  readonly heading = input.required<string>();
  readonly about = input.required<string>();
  /** What may have happened since a failed refresh. */
  readonly risk = input('');
  protected readonly checklist = inject(OpenRecord).loaded;
}
