import { Component, inject } from '@angular/core';
import { OnceLoadedComponent } from '../core/ui/once-loaded.component';
import { OpenChecklistService } from './open-checklist';

/** Around the screens of one checklist. */
@Component({
  selector: 'app-with-checklist',
  imports: [OnceLoadedComponent],
  template: `<app-once-loaded heading="Checklist" what="The checklist" [of]="open.checklist" />`,
})
export class WithChecklistPage {
  protected readonly open = inject(OpenChecklistService);
}
