import { Component, computed, inject } from '@angular/core';
import { TabShellComponent } from '../core/ui/tab-shell.component';
import { PhotosService } from '../photos/photos.service';
import { OfflinePhotosService } from './offline-photos.service';
import { WizardService } from './wizard.service';

/**
 * The frame of the offline modules. They need no sign-in, so "Exit" leads to the home screen. An unfinished permit is kept, and
 * can be continued later.
 */
@Component({
  selector: 'app-tabs-offline',
  imports: [TabShellComponent],
  providers: [WizardService, { provide: PhotosService, useClass: OfflinePhotosService }],
  template: `<app-tab-shell [home]="home()" signIn="/landing" [homeQuestion]="question" />`,
})
export class TabsOfflinePage {
  private readonly wizard = inject(WizardService);
  protected readonly home = computed(() => this.wizard.homeOf(this.wizard.kind()));
  protected readonly question = { message: 'Are you sure you want to exit this page?', confirm: 'OK' };
}
