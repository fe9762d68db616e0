import { Injectable, computed, inject } from '@angular/core';
import { Router } from '@angular/router';
import { address } from '../core/ui/address';
import type { OfflineKind } from '../offline-store/offline-permit';
import { OfflinePermitService } from '../offline-store/offline-permit.service';
import { SAFE_DISTANCE, WIZARDS, holdersOf, kindIn } from './wizard';

/** The query parameters that every step passes on. A flag is set if it is present. */
interface Flags {
  /** The steps start with what the permit contains. */
  isUpdate?: true;
  /** The permit can't be changed. */
  isReadonly?: true;
  /** The list and the tab from which a stored permit was opened. */
  redirectTo?: string;
  redirectData?: string;
}

const FRAME = '/tabs-offline/';

/**
 * The current step of the offline wizard, and the ways to other steps. The wizard captures a new permit, corrects one (then all
 * later steps follow again), or shows one.
 */
@Injectable()
export class WizardService {
  private readonly offline = inject(OfflinePermitService);
  private readonly router = inject(Router);
  private readonly currentAddress = address();
  /** Steps are created during the navigation to them, so its target comes first. */
  private readonly address = computed(
    () => this.router.currentNavigation()?.finalUrl ?? this.currentAddress(),
  );
  private readonly flags = computed<Flags>(() => this.address().queryParams);

  private readonly path = computed(() => this.address().toString().split('?')[0].replace(FRAME, ''));
  readonly kind = computed(() => kindIn(this.path()));
  readonly definition = computed(() => WIZARDS[this.kind()]);
  private readonly steps = computed(() => [...this.definition().data, ...this.definition().reviews]);
  readonly step = computed(
    () => [SAFE_DISTANCE, ...this.steps()].find(({ path }) => path === this.path()) ?? this.definition().list,
  );
  readonly isList = computed(() => this.step() === this.definition().list);
  readonly isReadonly = computed(() => !!this.flags().isReadonly);
  readonly isNew = computed(() => !this.flags().isUpdate);

  /** For the header: the permit's title, once it is entered, and the module. */
  readonly about = computed(() =>
    [this.offline.name(), this.definition().list.heading].filter(Boolean).join(' · '),
  );
  /** The next step; after the last one, the list. */
  private readonly next = computed(() => {
    const steps = this.steps();
    return steps[steps.findIndex(({ path }) => path === this.path()) + 1] ?? this.definition().list;
  });
  /** The names of those who complete this step, once the team is entered. */
  readonly holders = computed(() => (this.isList() ? undefined : this.holdersOf(this.step().role)));
  /** Asks to pass the phone on, if another role completes the next step. */
  readonly handover = computed(() => {
    const { role } = this.next();
    // The address keeps `isReadonly` after a reviewer has looked at a step.
    const isReview = this.definition().reviews.includes(this.step());
    if ((this.isReadonly() && !isReview) || role === this.step().role) return undefined;
    const holders = this.holdersOf(role);
    return `Next, pass the phone to the ${role}${holders ? `: ${holders}` : ''}`;
  });

  /** The tab of the list from which the permit was opened. */
  readonly openedFromTab = computed((): string | undefined => {
    try {
      return JSON.parse(this.flags().redirectData ?? '{}')?.tab;
    } catch {
      return undefined;
    }
  });

  addressOf(path: string): string {
    return FRAME + path;
  }

  homeOf(kind: OfflineKind): string {
    return this.addressOf(WIZARDS[kind].list.path);
  }

  /** Opens the next step with the same flags. After the last data step, returns to the list if the permit was opened there. */
  async openNext(): Promise<void> {
    const isLastOfData = this.path() === this.definition().data.at(-1)!.path;
    // The address can be edited: accept only the known lists.
    const list = Object.values(WIZARDS).find(
      ({ list }) => this.flags().redirectTo === `tabs-offline/${list.path}`,
    );
    const next = isLastOfData && list ? list.list : this.next();
    await this.open(next.path, this.flags());
  }

  private holdersOf(role: string): string | undefined {
    const permit = this.offline.activePermit();
    return permit && holdersOf(permit, role);
  }

  async open(path: string, flags: Flags = {}): Promise<void> {
    await this.router.navigate([this.addressOf(path)], { queryParams: flags, replaceUrl: true });
  }
}
