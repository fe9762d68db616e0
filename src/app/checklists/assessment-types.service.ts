import { Injectable, inject } from '@angular/core';
import { ApiHttpService, query } from '../core/api/api-http.service';

/** A kind of work for which checklists exist. */
export interface AssessmentType {
  _id: string;
  name: string;
}

@Injectable({ providedIn: 'root' })
export class AssessmentTypesService {
  private readonly api = inject(ApiHttpService);

  /** The slash before it belongs to its address on the server. */
  getListOfAssessType(tenantId: string): Promise<AssessmentType[]> {
    return this.api.get(`/assessment-type?${query({ tenant_id: tenantId })}`);
  }
}
