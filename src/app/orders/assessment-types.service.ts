import { Injectable, inject } from '@angular/core';
import { ApiHttpService, query } from '../core/api/api-http.service';
import { UserError } from '../core/api/failure';
import { presentIn } from '../people/person';

/** An entry of one of the server's lists. */
export interface Named {
  _id: string;
  name: string;
}

/** Loads the types of work that are assessed. Site checklists use them, too. */
@Injectable({ providedIn: 'root' })
export class AssessmentTypesService {
  private readonly api = inject(ApiHttpService);

  /** The server's route starts with an additional slash. */
  async getListOfAssessType(tenantId: string): Promise<Named[]> {
    const types = await this.api.get<Named[]>(`/assessment-type?${query({ tenant_id: tenantId })}`);
    if (!Array.isArray(types)) throw new UserError("The types of work couldn't be loaded. Please try again.");
    return presentIn(types);
  }
}
