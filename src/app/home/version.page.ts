/*
 * Tells the user that the installed version is outdated and offers the update, along with links
 * back to work that can't wait. The links are computed from signals: running permits from one
 * service, offline permits from the stored, drafted and uploaded ones. They change by themselves
 * when those signals do. An effect asks the server about running permits at the start and again
 * whenever the network service signals that a refresh is due.
 */
import { KeyValuePipe } from '@angular/common';
import { Component, computed, effect, inject, signal, untracked } from '@angular/core';
import { Router, RouterLink } from '@angular/router';
import { installedVersion } from '../core/device/device-facts';
import { LinksService, isWebAddress } from '../core/device/links.service';
import { NetworkService } from '../core/device/network.service';
import { AuthService } from '../core/session/auth.service';
import { personInRole } from '../core/session/sign-in-record';
import { SETTINGS } from '../core/settings';
import { VersionService } from '../core/shell/version.service';
import { action } from '../core/ui/action';
import { ScreenComponent } from '../core/ui/screen.component';
import { kindOf } from '../offline-store/offline-permit';
import { OfflinePermitService } from '../offline-store/offline-permit.service';
import { StoredPermitsService } from '../offline-store/stored-permits.service';
import { UploadedPermitsService } from '../offline-store/uploaded-permits.service';
import { RoleAssignmentsService } from '../permits/role-assignments.service';
import { RunningPermitsService, supervisorOf } from '../permits/running-permits.service';
import { SIGN_IN_MODULES } from '../sign-in/sign-in-modules';

/** An outdated client can only be updated, except to finish offline permits and to supervise running work. */
@Component({
  selector: 'app-version',
  imports: [KeyValuePipe, RouterLink, ScreenComponent],
  template: `
    <app-screen heading="ZUVO" logo>
      <section class="card centred">
        <p class="note">Your current version {{ versionNumber() }}</p>
        <p class="title">New version available. Please update to the new version!</p>
        <button class="primary" [disabled]="update.busy()" (click)="update()">Update</button>
        @for (permit of running(); track permit) {
          <a class="secondary" [routerLink]="permit.path" [queryParams]="permit.queryParams">
            Back to {{ permit.permitNo || 'running work' }}
          </a>
        }
        @for (list of unfinished() | keyvalue; track list.key) {
          <a class="secondary" [routerLink]="list.key">Back to {{ list.value }}</a>
        }
      </section>
    </app-screen>
  `,
})
export class VersionPage {
  private readonly assignments = inject(RoleAssignmentsService);
  private readonly auth = inject(AuthService);
  private readonly links = inject(LinksService);
  private readonly offline = inject(OfflinePermitService);
  private readonly router = inject(Router);
  private readonly settings = inject(SETTINGS);
  private readonly stored = inject(StoredPermitsService).permits;
  private readonly uploaded = inject(UploadedPermitsService).open;
  private readonly version = inject(VersionService);
  private readonly permits = inject(RunningPermitsService).permits;
  /**
   * Links to the screens where supervisors end their work. If a supervisor isn't signed in, the link leads to the sign-in
   * first.
   */
  protected readonly running = computed(() => {
    const user = this.auth.currentUserHR();
    return this.permits().map(({ permitId, permitNo, permitType, console, supervisor }) => {
      const queryParams = { permitId, permitNo };
      // The Supervisors of high-risk work and of site checklists have the same role code.
      const isSignedIn = user?.has_entered && user.permit_type === permitType;
      // The module alone isn't enough: another person, or the same one in another role, may be
      // signed in to it. Only the supervisor of this very permit goes straight to the console;
      // everyone else gets the sign-in link below.
      if (isSignedIn && personInRole(user) === supervisor) return { permitNo, path: console, queryParams };
      // The console's address with its own query becomes one string, so that it fits into the
      // single parameter `then`. Put directly into the outer query, `permitId` and `permitNo`
      // would belong to the sign-in screen instead.
      const then = this.router.createUrlTree([console], { queryParams }).toString();
      // Each running permit's type must belong to a module in `SIGN_IN_MODULES`. With an unknown
      // type, reading `address` would throw and none of the links could be computed.
      const path = Object.values(SIGN_IN_MODULES).find((module) => module.permitType === permitType)!.address;
      return { permitNo, path, queryParams: { then, whose: supervisor } };
    });
  });
  protected readonly versionNumber = signal('');
  /** The lists with an open or unfinished permit, or with a notice about an open one that was uploaded. */
  protected readonly unfinished = computed(() => {
    // A missing draft becomes an empty array, which `flat` removes: with a draft for `cs` only,
    // the result is a list of that one draft.
    const inPreparation = [this.offline.draftOf('cs') ?? [], this.offline.draftOf('hr') ?? []].flat();
    const open = this.stored().filter(({ permit_status }) => permit_status === 'approved');
    // Keyed by address, so permits of the same kind share one link. Two approved permits and a
    // draft of one kind give a single entry, labelled with the type name of the last of them.
    return new Map(
      [...open, ...inPreparation, ...this.uploaded()].map((permit) => [
        `/tabs-offline/offline-${kindOf(permit)}-main`,
        permit.permit_type_name,
      ]),
    );
  });

  constructor() {
    installedVersion().then(
      (version) => this.versionNumber.set(version),
      () => undefined, // the line is shown without a number
    );
    const { refreshDue } = inject(NetworkService);
    effect(() => {
      // Read only to make the effect depend on it; the value itself doesn't matter.
      refreshDue();
      // Without `untracked`, signals that the refresh reads before its first await would also
      // trigger the effect. A failed refresh is dropped, and the next due one tries again.
      untracked(() => void this.refreshRunning().catch(() => undefined));
    });
  }

  /** Updates the running permits: some may have been accepted or ended on other phones. */
  private async refreshRunning(): Promise<void> {
    const user = await this.auth.getCurrentUser();
    // The result isn't used here: the links change only through the `permits` signal. Without a
    // supervisor who has entered, the server isn't asked.
    if (user?.has_entered && supervisorOf(user)) await this.assignments.active(user.permit_type!);
  }

  protected readonly update = action(() => {
    const link = this.version.url();
    // The link is opened only if it is a web address. Otherwise, for instance when it is missing,
    // the address from the settings takes its place.
    return this.links.open(isWebAddress(link) ? link : this.settings.fallbackDownloadUrl);
  });
}
