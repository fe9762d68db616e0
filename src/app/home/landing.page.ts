import { Component, inject } from '@angular/core';
import { Router, RouterLink } from '@angular/router';
import { IonIcon } from '@ionic/angular/ion-icon';
import { ScreenComponent } from '../core/ui/screen.component';
import { ToastsService } from '../core/ui/toasts.service';
import { OfflinePermitService } from '../permits/offline-permit.service';

interface Tile {
  title: string;
  subtitle: string;
  picture: string;
  path: string;
}

/** The client's front door: enrolment, the online modules and the offline ones. */
@Component({
  selector: 'app-landing',
  imports: [IonIcon, RouterLink, ScreenComponent],
  templateUrl: './landing.page.html',
  styleUrl: './landing.page.css',
})
export class LandingPage {
  private readonly offline = inject(OfflinePermitService);
  private readonly router = inject(Router);
  private readonly toasts = inject(ToastsService);

  protected readonly onlineTiles: Tile[] = [
    {
      title: 'Confined Space',
      subtitle: 'Limited or restricted entry or exit',
      picture: 'assets/confined-space.svg',
      path: '/landing-cs',
    },
    {
      title: 'High Risk',
      subtitle: 'Work that has a high risk of injury',
      picture: 'assets/high-risk.svg',
      path: '/landing-hr',
    },
    {
      title: 'SSTA / SSKA',
      subtitle: 'Building work & infrastructure',
      picture: 'assets/site-checklists.svg',
      path: '/landing-ss',
    },
    {
      title: 'Compliance Management',
      subtitle: 'Adhere internal policies & procedures',
      picture: 'assets/compliance.svg',
      path: '/landing-cm',
    },
  ];
  protected readonly offlineTiles = [
    { title: 'Confined Space', subtitle: 'Limited or restricted entry or exit', type: 'cs' },
    { title: 'High Risk', subtitle: 'Work that has a high risk of injury', type: 'hr' },
  ];

  /** Offline modules offer lists that the phone must have loaded once. */
  protected async openOffline(type: string): Promise<void> {
    if (await this.offline.checkSettingsLoaded()) {
      await this.router.navigate(['/landing-offline'], { queryParams: { type } });
    } else {
      await this.toasts.error('Device needs to be online at least once to use the offline module');
    }
  }
}
