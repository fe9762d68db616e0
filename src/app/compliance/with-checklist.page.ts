import { Component, inject } from '@angular/core';
import { OnceLoadedComponent } from '../core/ui/once-loaded.component';
import { OpenChecklistService } from './open-checklist';

/** The frame of a checklist's screens. They open once the checklist has loaded. */
@Component({
  selector: 'app-with-checklist',
  imports: [OnceLoadedComponent],
  template: `<app-once-loaded heading="Compliance Management" what="The checklist" [of]="open.loaded" />`,
})
export class WithChecklistPage {
  protected readonly open = inject(OpenChecklistService);
}
