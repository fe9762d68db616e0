import { Injectable, inject } from '@angular/core';
import { ApiHttpService, query } from '../core/api/api-http.service';

/** An entry of one of the server's lists. */
export interface Named {
  _id: string;
  name: string;
}

/** What kinds of work are assessed. Site checklists are filed by them, too. */
@Injectable({ providedIn: 'root' })
export class AssessmentTypesService {
  private readonly api = inject(ApiHttpService);

  /** The slash before it belongs to its address on the server. */
  getListOfAssessType(tenantId: string): Promise<Named[]> {
    return this.api.get(`/assessment-type?${query({ tenant_id: tenantId })}`);
  }
}
