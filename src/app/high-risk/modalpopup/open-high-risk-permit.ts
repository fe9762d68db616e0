import { Injectable } from '@angular/core';
import { type OpenPermit, OpenPermitService } from '../../permits/open-permit';
import type { Section } from '../../records/section';
import { describePermit } from './recorded-permit';

/** The high-risk permit that the address names. */
@Injectable()
export class OpenHighRiskPermit extends OpenPermitService {
  protected override describe({ record }: OpenPermit): Section[] {
    return describePermit(record);
  }
}
