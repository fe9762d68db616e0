import { Injectable, inject } from '@angular/core';
import { ApiHttpService, query } from '../core/api/api-http.service';
import { AuthService } from '../core/session/auth.service';
import { PermitType } from '../core/session/sign-in-record';
import { type Person, presentIn } from '../people/person';

/** A part of the organisation. */
export interface Division {
  _id: string;
  name: string;
  full_name: string;
  /** The levels, top level first. Missing in lists of divisions. */
  division_definision_order_obj?: DivisionLevel[];
}

/** A level by which a division is narrowed down, such as its regions or zones. */
export interface DivisionLevel {
  _id: string;
  name: string;
}

export interface DivisionValue {
  _id: string;
  name: string;
}

/** A place in the organisation: a division and one value at each of its levels, top level first. */
export interface DivisionPlace {
  division_id: string;
  values: DivisionValue[];
}

/** A permit for which the user chooses a Permit Issuer. */
export interface PermitInState {
  permitId: string;
  permitType: PermitType;
  stateId: string;
  /** The permit belongs to a TP contract: these have their own Permit Issuers. */
  isTp: boolean;
}

/** Loads the organisation's divisions and their Permit Issuers. */
@Injectable({ providedIn: 'root' })
export class DivisionsService {
  private readonly api = inject(ApiHttpService);
  private readonly auth = inject(AuthService);

  getRequestorDivisions(permitType?: PermitType): Promise<Division[]> {
    return this.api.get(permitType ? `divisions?permit_type=${permitType}` : 'divisions');
  }

  getRequestorSelectedDivision(divisionId: string): Promise<Division> {
    return this.api.get(`divisions/${divisionId}`);
  }

  /** Returns the values of a division's top level. */
  getRequestorDivisionRegionValue(divisionId: string, levelId: string): Promise<DivisionValue[]> {
    return this.api.get(
      `division-values?${query({ division_id: divisionId, division_definition_id: levelId })}`,
    );
  }

  /** Returns the values of a lower level that belong to the value chosen above. */
  getRequestorDivisionValueByParentId(
    divisionId: string,
    parentId: string,
    levelId: string,
  ): Promise<DivisionValue[]> {
    const place = {
      division_id: divisionId,
      parent_division_value_id: parentId,
      division_definition_id: levelId,
    };
    return this.api.get(`division-values?${query(place)}`);
  }

  /** Returns the Permit Issuers among whom the signed-in user can choose. */
  permitIssuers(
    { permitId, permitType, stateId, isTp }: PermitInState,
    place: DivisionPlace,
  ): Promise<Person[]> {
    if (isTp) return this.getRequestorPermitIssuerForTPUser(stateId, permitId);
    const asksForPermit = permitType === PermitType.highRisk;
    return this.getRequestorPermitIssuerByDivisionId(
      stateId,
      place.values.at(-1)!._id,
      permitType,
      asksForPermit ? permitId : undefined,
    );
  }

  getRequestorPermitIssuerByDivisionId(
    stateId: string,
    valueId: string,
    permitType: PermitType,
    permitId?: string,
  ): Promise<Person[]> {
    const place = {
      administrative_division_id: stateId,
      division_value_id: valueId,
      permit_type: permitType,
      permit_id: permitId,
    };
    return this.api
      .get<Person[]>(`user-role-eligibility/eligible-permit-issuers?${query(place)}`)
      .then(presentIn);
  }

  getRequestorPermitIssuerForTPUser(stateId: string, permitId: string): Promise<Person[]> {
    const permit = { administrative_division_id: stateId, permit_id: permitId };
    return this.api
      .get<Person[]>(`user-role-eligibility/eligible-PI-for-TP?${query(permit)}`)
      .then(presentIn);
  }

  /** Saves the place of the work under a TP contract. Has to be called before the Permit Issuer is saved. */
  async updatePermitIssuerForTpUser(permitId: string, issuerId: string, place: DivisionPlace): Promise<void> {
    const assignment = {
      permit_id: permitId,
      division_id: place.division_id,
      division_value_list: place.values.map(({ _id }) => _id),
      permit_issuer_id: issuerId,
      tenant_id: this.auth.currentUserHR()!.user.tenant_id,
    };
    await this.api.post(assignment, 'permit/save-tp-permit-division-assignment');
  }
}
