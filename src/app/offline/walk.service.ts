import { Injectable, computed, inject } from '@angular/core';
import { Router } from '@angular/router';
import { address } from '../core/ui/address';
import type { OfflineKind } from '../offline-store/offline-permit';
import { OfflinePermitService } from '../offline-store/offline-permit.service';
import { SAFE_DISTANCE, WALKS, holdersOf, kindIn } from './walk';

/** What travels from step to step. A flag is on when it is there. */
interface Flags {
  /** The steps show what the permit holds; */
  isUpdate?: true;
  /** nothing of it can be changed. */
  isReadonly?: true;
  /** The list from which a stored permit was opened, and its tab. */
  redirectTo?: string;
  redirectData?: string;
}

const FRAME = '/tabs-offline/';

/**
 * Where the user is in a capture, and what the walk is for: a new permit, a correction that passes all later steps again,
 * or a look at a permit.
 */
@Injectable()
export class WalkService {
  private readonly offline = inject(OfflinePermitService);
  private readonly router = inject(Router);
  private readonly settled = address();
  /** Steps ask for it while they are made: the client is still on its way to them then. */
  private readonly address = computed(() => this.router.currentNavigation()?.finalUrl ?? this.settled());
  private readonly flags = computed<Flags>(() => this.address().queryParams);

  private readonly path = computed(() => this.address().toString().split('?')[0].replace(FRAME, ''));
  readonly kind = computed(() => kindIn(this.path()));
  readonly walk = computed(() => WALKS[this.kind()]);
  private readonly steps = computed(() => [...this.walk().data, ...this.walk().reviews]);
  readonly step = computed(
    () => [SAFE_DISTANCE, ...this.steps()].find(({ path }) => path === this.path()) ?? this.walk().list,
  );
  readonly isList = computed(() => this.step() === this.walk().list);
  readonly isReadonly = computed(() => !!this.flags().isReadonly);
  readonly isNew = computed(() => !this.flags().isUpdate);

  /** For the header: the permit, once it has a name, and its module. */
  readonly about = computed(() =>
    [this.offline.name(), this.walk().list.heading].filter(Boolean).join(' · '),
  );
  /** The step after this one; the list after the last. */
  private readonly next = computed(() => {
    const steps = this.steps();
    return steps[steps.findIndex(({ path }) => path === this.path()) + 1] ?? this.walk().list;
  });
  /** Who has the phone at this step, once the team is entered. */
  readonly holders = computed(() => (this.isList() ? undefined : this.holdersOf(this.step().role)));
  /** Who takes the phone after this step, where that is another role. */
  readonly handover = computed(() => {
    const { role } = this.next();
    if (this.isReadonly() || role === this.step().role) return undefined;
    const holders = this.holdersOf(role);
    return `Next, pass the phone to the ${role}${holders ? `: ${holders}` : ''}`;
  });

  /** The tab of the list from which a permit was opened. */
  readonly shownBefore = computed((): string | undefined => {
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
    return this.addressOf(WALKS[kind].list.path);
  }

  /** To the next step with all that came with this one; from the last one that shows data, back to the list if it began there. */
  async goOn(): Promise<void> {
    const isLastOfData = this.path() === this.walk().data.at(-1)!.path;
    // Only lists are gone back to, whatever an address says.
    const list = Object.values(WALKS).find(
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
