import { Component, inject, input } from '@angular/core';
import { ScreenComponent } from '../core/ui/screen.component';
import { ProfileComponent } from '../people/profile.component';
import { OpenChecklistService } from './open-checklist';

/** The frame of a checklist's screens: who is working, and on which checklist. What is marked `footer` stands below it. */
@Component({
  selector: 'app-checklist-screen',
  imports: [ProfileComponent, ScreenComponent],
  template: `
    <app-screen settings [heading]="heading()" [about]="open.name()">
      <app-profile />
      <ng-content />
      <ng-content footer select="[footer]" />
    </app-screen>
  `,
})
export class ChecklistScreenComponent {
  readonly heading = input.required<string>();
  protected readonly open = inject(OpenChecklistService);
}
