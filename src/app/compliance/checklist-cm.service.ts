/*
 * Turns each step of an assessment, inspection or rework into a request to the server, and holds
 * no state of its own. A draft is created first, and its id then goes with each later update.
 * Answers are saved by one request and submitted by another, which carries just the id. Several of
 * the lists pass through presentIn, so that callers get a list even where the server sends null.
 */
import { Injectable, inject } from '@angular/core';
import { ApiHttpService, query } from '../core/api/api-http.service';
import { sendIdempotent } from '../core/api/timeouts';
import type { Named } from '../orders/assessment-types.service';
import type { Contractor } from '../orders/dalvo.service';
import { type Person, presentIn } from '../people/person';
import type {
  AssessmentToSave,
  CmAssessedSegment,
  CmCartEntry,
  CmChecklistListRow,
  CmChecklistRecord,
  CmCompletedAssessmentRow,
  CmDetails,
  CmRegionalInfo,
  CmSegmentConfig,
  CmTeam,
} from './checklist-record';
import type { ListedFor, StopWork } from './checklist-status';

/** A mode of assessment. In some of them, the assessor can stop the work on site. */
interface CmMode {
  name: string;
  stop_work_enabled?: boolean;
}

/** The requests of compliance management. The server expects the double slashes in some of the addresses. */
@Injectable({ providedIn: 'root' })
export class ChecklistCmService {
  private readonly api = inject(ApiHttpService);

  createDraft(): Promise<{ _id?: string } | null> {
    return this.api.post({}, 'qaci/draft-checklist-request');
  }

  /**
   * The parameter's name is also the key in the request's body, so renaming it would change what
   * the server receives. The same holds for the other methods that build their body or query from
   * parameter names.
   */
  async updateRegionalInfo(_id: string, checklist_regional_info: CmRegionalInfo): Promise<void> {
    await this.api.put({ _id, checklist_regional_info }, 'qaci/update-regional-info');
  }

  /**
   * The details are spread, so their fields stand beside the id in the body, while the regional
   * info and the team are each nested under one key.
   */
  async updateDetails(_id: string, details: CmDetails): Promise<void> {
    await this.api.put({ _id, ...details }, 'qaci/update-checklist-details');
  }

  async updateMembers(_id: string, checklist_team_members: CmTeam): Promise<void> {
    await this.api.put({ _id, checklist_team_members }, 'qaci/update-team-members');
  }

  async updateStopWork(_id: string, status: StopWork, remark: string): Promise<void> {
    await this.api.put({ _id, status, remark }, 'qaci/update-stop-work');
  }

  async updateAssessment(assessment: AssessmentToSave): Promise<void> {
    await this.api.put(assessment, 'qaci/update-assessment-segment');
  }

  /**
   * The answers must be stored before the checklist is submitted, since the second request has
   * only the id. If saving fails, the error reaches the caller and nothing is submitted. If
   * submitting fails, the answers have already been sent.
   */
  async submitQaAssess(assessment: AssessmentToSave): Promise<void> {
    await this.updateAssessment(assessment);
    await this.api.put({ _id: assessment._id }, 'qaci/submit-checklist-request');
  }

  async updateCiAssessment(inspection: AssessmentToSave): Promise<void> {
    await this.api.put(inspection, 'qaci/update-inspection-segment');
  }

  /**
   * Works in the same order as submitQaAssess: save, wait, then submit by id. The body of the
   * first request also names the inspection's verifier.
   */
  async submitCiAssess(inspection: AssessmentToSave): Promise<void> {
    await this.updateCiAssessment(inspection);
    await this.api.put({ _id: inspection._id }, 'qaci/inspect-checklist-request');
  }

  /**
   * Rework is sent and submitted in a single request, so unlike the other two it has no separate
   * method for saving.
   */
  async updateReworkAssessment(_id: string, rework_segment: CmAssessedSegment[]): Promise<void> {
    await this.api.put({ _id, rework_segment }, 'qaci/submit-rework-segment');
  }

  async cancelQaAssess(_id: string): Promise<void> {
    await this.api.put({ _id }, 'qaci/cancel-checklist-qa');
  }

  async cancelCiAssess(_id: string): Promise<void> {
    await this.api.put({ _id }, 'qaci/cancel-checklist-ci');
  }

  getChecklistDetails(_id: string): Promise<CmChecklistRecord> {
    return this.api.get(`qaci/${_id}`);
  }

  /**
   * The text "true,false" asks for both values: active assignments are listed whether or not they
   * need an action in the app. The history asks for inactive ones that need none.
   */
  getChecklistActive(user_role: ListedFor): Promise<CmChecklistListRow[]> {
    return this.getAssigned(user_role, 'true', 'true,false');
  }

  getChecklistHistory(user_role: ListedFor): Promise<CmChecklistListRow[]> {
    return this.getAssigned(user_role, 'false', 'false');
  }

  /**
   * Rework isn't one of the roles in ListedFor, so it has its own method, and getAssigned accepts
   * it in addition to them. Only rows that need an action are requested.
   */
  getChecklistRework(): Promise<CmChecklistListRow[]> {
    return this.getAssigned('Rework', 'true', 'true');
  }

  /**
   * Asks for the items' Quality category only, so an item's other categories, such as Safety,
   * aren't requested here.
   */
  async getQaciReworkSegment(_id: string): Promise<CmAssessedSegment[]> {
    const { rework_segment } = await this.api.get<{ rework_segment: CmAssessedSegment[] }>(
      `qaci/rework-segment?${query({ _id, cause_code: 'Quality' })}`,
    );
    return rework_segment;
  }

  /** The questions of a type of checklist. If there are several configurations, the first one counts. */
  async getSegment(tenant_id: string, type_id: string): Promise<CmSegmentConfig[]> {
    const [config] = await this.api.get<{ segment: CmSegmentConfig[] }[]>(
      `/qaci-checklist-config?${query({ tenant_id, type_id })}`,
    );
    return config.segment;
  }

  getEligibleQa(
    tenant_id: string,
    from_date_time: number,
    to_date_time: number,
    division_ids: string,
    division_value_ids: string,
  ): Promise<CmCompletedAssessmentRow[]> {
    const filter = { tenant_id, from_date_time, to_date_time, division_ids, division_value_ids };
    return this.api
      .get<CmCompletedAssessmentRow[]>(`qaci//completed-assessment-list?${query(filter)}`)
      .then(presentIn);
  }

  async postSelectedQas(checklist_ids: string[]): Promise<void> {
    await this.api.post({ checklist_ids }, 'qaci-cart');
  }

  /** The inspector's selection, without the entries whose checklist was deleted. */
  async getSelectedQas(): Promise<CmCartEntry[]> {
    // Filtering here lets callers read the checklist's fields as CmCartEntry declares them,
    // without checking for null.
    const entries = await this.api.get<CmCartEntry[]>('qaci-cart');
    return presentIn(entries).filter(({ checklist_id }) => checklist_id);
  }

  deleteSelectedQas(entryId: string): Promise<void> {
    // The second function tells whether the deletion has taken effect, by loading the selection
    // again and looking for the entry. It makes a lost response distinguishable from a deletion
    // that never happened.
    return sendIdempotent(
      () => this.api.delete(`qaci-cart/${entryId}`),
      async () => !(await this.getSelectedQas()).some(({ _id }) => _id === entryId),
    );
  }

  /** The types of checklists. The server expects "null" as `type_id`. */
  getChecklist(tenant_id: string): Promise<Named[]> {
    return this.api.get(`/qaci-checklist-type?${query({ tenant_id, type_id: 'null' })}`);
  }

  getMode(): Promise<CmMode[]> {
    return this.api.get('qaci-mode');
  }

  getServiceCategory(): Promise<Named[]> {
    return this.api.get('service-category');
  }

  getStates(tenant_id: string): Promise<Named[]> {
    return this.api.get(`/user-state?${query({ tenant_id, type: 'state' })}`);
  }

  getTenantsQa(contractor_name: string): Promise<Contractor[]> {
    return this.api.get<Contractor[]>(`contractors/qa?${query({ contractor_name })}`).then(presentIn);
  }

  searchVerifier(checklist_id: string, ic_passport_name: string): Promise<Person[]> {
    return this.api
      .get<Person[]>(`user-role-eligibility/eligible-verifiers?${query({ checklist_id, ic_passport_name })}`)
      .then(presentIn);
  }

  /** People who can be audited, without those who are in the team already. */
  searchTeamLeader(checklist_id: string, ic_passport_name: string, named: string[]): Promise<Person[]> {
    // The ids of the team go out as one text: a and b become "a,b". The server leaves these people
    // out; nothing is filtered by id here.
    const search = { checklist_id, ic_passport_name, filter_user_ids: named.join(',') };
    return this.api
      .get<Person[]>(`user-role-eligibility/eligible-team-leaders?${query(search)}`)
      .then(presentIn);
  }

  /**
   * The flags are texts, not booleans, because one of them can carry two values at once. All lists
   * of assigned checklists come through here, so a change to the query affects the active,
   * finished and rework lists alike.
   */
  private async getAssigned(
    user_role: ListedFor | 'Rework',
    assignment_active: string,
    in_app_action_needed: string,
  ): Promise<CmChecklistListRow[]> {
    const list = query({ user_role, assignment_active, in_app_action_needed });
    const endpoint = `qaci/get-assigned-checklist-list?${list}`;
    return presentIn(await this.api.get<CmChecklistListRow[]>(endpoint));
  }
}
