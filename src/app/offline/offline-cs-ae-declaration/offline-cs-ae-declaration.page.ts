import { Component } from '@angular/core';
import { ScreenComponent } from '../../core/ui/screen.component';

/** Entrants declare their health on `offline-cs-ae-health`: nothing leads to this screen. */
@Component({
  selector: 'app-offline-cs-ae-declaration',
  imports: [ScreenComponent],
  template: `<app-screen heading="offline-cs-ae-declaration" />`,
})
export class OfflineCsAeDeclarationPage {}
