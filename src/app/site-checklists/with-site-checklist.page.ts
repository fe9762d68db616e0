import { Component, inject } from '@angular/core';
import { OnceLoadedComponent } from '../core/ui/once-loaded.component';
import { OpenSiteChecklistService } from './open-site-checklist';

/** Shows the screens of one checklist once it has loaded. */
@Component({
  selector: 'app-with-site-checklist',
  imports: [OnceLoadedComponent],
  template: `<app-once-loaded heading="Checklist" what="The checklist" [of]="open.loaded" />`,
})
export class WithSiteChecklistPage {
  protected readonly open = inject(OpenSiteChecklistService);
}
