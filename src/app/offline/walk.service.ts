import { Injectable, computed, inject } from '@angular/core';
import { Router } from '@angular/router';
import { address } from '../core/ui/address';
import type { OfflineKind } from '../offline-store/offline-permit';
import { SAFE_DISTANCE, WALKS, kindIn } from './walk';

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
  readonly isReadonly = computed(() => !!this.flags().isReadonly);
  readonly isNew = computed(() => !this.flags().isUpdate);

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
    const steps = this.steps();
    const place = steps.findIndex(({ path }) => path === this.path());
    const isLastOfData = place === this.walk().data.length - 1;
    // Only lists are gone back to, whatever an address says.
    const list = Object.values(WALKS).find(
      ({ list }) => this.flags().redirectTo === `tabs-offline/${list.path}`,
    );
    const next = isLastOfData && list ? list.list : (steps[place + 1] ?? this.walk().list);
    await this.open(next.path, this.flags());
  }

  async open(path: string, flags: Flags = {}): Promise<void> {
    await this.router.navigate([this.addressOf(path)], { queryParams: flags, replaceUrl: true });
  }
}
