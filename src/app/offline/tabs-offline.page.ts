import { Component, computed, inject } from '@angular/core';
import { TabShellComponent } from '../core/ui/tab-shell.component';
import { PhotosService } from '../photos/photos.service';
import { WalkPhotosService } from './walk-photos.service';
import { WalkService } from './walk.service';

/**
 * The frame of the offline modules. Nobody is signed in here: "Exit" leads to the home screen. That way or by "Home",
 * nothing is forgotten: a capture goes on where it was left.
 */
@Component({
  selector: 'app-tabs-offline',
  imports: [TabShellComponent],
  providers: [WalkService, { provide: PhotosService, useClass: WalkPhotosService }],
  template: `<app-tab-shell [home]="home()" signIn="/landing" [homeQuestion]="question" />`,
})
export class TabsOfflinePage {
  private readonly walk = inject(WalkService);
  protected readonly home = computed(() => this.walk.homeOf(this.walk.kind()));
  protected readonly question = { message: 'Are you sure you want to exit this page?', confirm: 'OK' };
}
