import { Component, inject } from '@angular/core';
import { OnceLoadedComponent } from '../core/ui/once-loaded.component';
import { OpenSiteChecklistService } from './open-site-checklist';

/** Around the screens of one checklist. */
@Component({
  selector: 'app-with-site-checklist',
  imports: [OnceLoadedComponent],
  template: `<app-once-loaded heading="Checklist" what="The checklist" [of]="open.loaded" />`,
})
export class WithSiteChecklistPage {
  protected readonly open = inject(OpenSiteChecklistService);
}
