import { Component, input } from '@angular/core';
import { ScreenComponent } from '../core/ui/screen.component';
import { ProfileComponent } from '../people/profile.component';

/** The frame of a checklist's screens: who is working, and on which checklist. What is marked `footer` stands below it. */
@Component({
  selector: 'app-checklist-screen',
  imports: [ProfileComponent, ScreenComponent],
  template: `
    <app-screen settings [heading]="heading()" [about]="about()">
      <ng-content ngProjectAs="app-updated" select="app-updated" />
      <ng-content ngProjectAs="app-refresher" select="app-refresher" />
      <app-profile />
      <ng-content />
      <ng-content footer select="[footer]" />
    </app-screen>
  `,
})
export class ChecklistScreenComponent {
  readonly heading = input.required<string>();
  readonly about = input.required<string>();
}
