import { TitleCasePipe } from '@angular/common';
import { Component, computed, inject, input, linkedSignal } from '@angular/core';
import { Router } from '@angular/router';
import { IonSegment } from '@ionic/angular/ion-segment';
import { IonSegmentButton } from '@ionic/angular/ion-segment-button';
import { load } from '../../core/ui/load';
import { RefresherComponent } from '../../core/ui/refresher.component';
import { ScreenComponent } from '../../core/ui/screen.component';
import { WaitingComponent } from '../../core/ui/waiting.component';
import { ProfileComponent } from '../../people/profile.component';
import { PermitCardComponent } from '../../permits/permit-card.component';
import { PermitContextService } from '../../permits/permit-context.service';
import type { RoleAssignment } from '../../permits/permit-record';
import { PermitsService } from '../../permits/permits.service';
import { RecordComponent } from '../../permits/record.component';

interface PermitList {
  rows: (permits: PermitsService) => Promise<RoleAssignment[]>;
  /** The screen that shows a permit of this list. */
  opens: string;
}

const LISTS = {
  pending: {
    rows: async (permits) =>
      (await permits.getActivePermits()).filter((row) => row.permit_status === 'SUBMITTED'),
    opens: 'pi-approved',
  },
  approved: {
    rows: async (permits) =>
      (await permits.getActivePermits()).filter((row) => row.permit_status === 'APPROVED'),
    opens: 'pi-record?detailSegment=active',
  },
  inProgress: {
    rows: async (permits) =>
      (await permits.getActiveClosedPermitsList()).filter(
        (row) => !['APPROVED', 'REJECTED'].includes(row.permit_status),
      ),
    opens: 'pi-endorse',
  },
  terminated: {
    rows: (permits) => permits.getTerminatedPermitsList(),
    opens: 'pi-record?detailSegment=terminated',
  },
  closed: {
    rows: (permits) => permits.getClosedPermitsList(),
    opens: 'pi-record?detailSegment=closed',
  },
} satisfies Record<string, PermitList>;

/** The permits on which the issuer decides, whose end he acknowledges, and which he looks up. */
@Component({
  selector: 'app-pi-main',
  imports: [
    IonSegment,
    IonSegmentButton,
    PermitCardComponent,
    ProfileComponent,
    RecordComponent,
    RefresherComponent,
    ScreenComponent,
    TitleCasePipe,
    WaitingComponent,
  ],
  templateUrl: './pi-main.page.html',
})
export class PiMainPage {
  private readonly context = inject(PermitContextService);
  private readonly permits = inject(PermitsService);
  private readonly router = inject(Router);

  /** Where the issuer comes back to; otherwise he sees what waits for his decision. */
  readonly segment = input<'endorse' | 'record'>();
  readonly detailSegment = input<'terminated' | 'closed'>();

  protected readonly selectedSegment = linkedSignal(() => this.segment() ?? 'active');
  /** Active opens with Pending each time, History as it was left. */
  protected readonly selectedPermit = linkedSignal<string, 'pending' | 'approved'>({
    source: this.selectedSegment,
    computation: () => 'pending',
  });
  protected readonly selectedRecord = linkedSignal(() => this.detailSegment() ?? 'terminated');

  private readonly list = computed((): PermitList => {
    const lists = {
      active: this.selectedPermit(),
      endorse: 'inProgress',
      record: this.selectedRecord(),
    } as const;
    return LISTS[lists[this.selectedSegment()]];
  });
  protected readonly rows = load(this.list, ({ rows }) => rows(this.permits), {
    words: 'permit',
    keepsOld: true,
  });

  protected async open(permitId: string): Promise<void> {
    const row = this.rows.value()!.find(({ permit_id }) => permit_id === permitId)!;
    this.context.selectedActivePermit.set({ ...row, _id: permitId });
    await this.router.navigateByUrl(`/tabs/${this.list().opens}`, { replaceUrl: true });
  }
}
