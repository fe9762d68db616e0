import { Injectable, computed } from '@angular/core';
import { gasWarnings } from '../confined-work/gas';
import { type OpenPermit, OpenPermitService } from '../permits/open-permit';
import type { Section } from '../records/section';
import { tellParts } from './recorded-parts';

/** The confined-space permit that the address names. */
@Injectable()
export class OpenConfinedSpacePermit extends OpenPermitService {
  override readonly warnings = computed(() => gasWarnings(this.record));

  protected override tell(permit: OpenPermit): Section[] {
    return tellParts(permit);
  }
}
