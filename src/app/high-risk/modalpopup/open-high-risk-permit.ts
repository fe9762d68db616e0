import { Injectable, computed } from '@angular/core';
import { type OpenPermit, OpenPermitService } from '../../permits/open-permit';
import { meaningOf } from '../../permits/permit-record';
import { type Section, dangersIn } from '../../records/section';
import { describePermit } from './recorded-permit';

/** The high-risk permit that the address names. */
@Injectable()
export class OpenHighRiskPermit extends OpenPermitService {
  private readonly recordedDangers = computed(() => dangersIn(this.describe(this.current)));

  protected override describe({ record }: OpenPermit): Section[] {
    return describePermit(record);
  }

  /** The work may start as soon as the permit is approved. */
  override dangers(): string[] {
    const permit = this.permit.value();
    const status = permit?.record.permit_status;
    return permit && (status === 'APPROVED' || meaningOf(status).isAtWork) ? this.recordedDangers() : [];
  }
}
