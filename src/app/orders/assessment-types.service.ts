import { Injectable, inject } from '@angular/core';
import { ApiHttpService, query } from '../core/api/api-http.service';
import { UserError } from '../core/api/failure';
import { presentIn } from '../people/person';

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
  async getListOfAssessType(tenantId: string): Promise<Named[]> {
    const types = await this.api.get<Named[]>(`/assessment-type?${query({ tenant_id: tenantId })}`);
    if (!Array.isArray(types)) throw new UserError('The types of work could not be read');
    return presentIn(types);
  }
}
