/*
 * Sends the requests for site checklists and converts equipment segments between their screen and
 * stored forms. It keeps no state of its own. The request methods send at once, except
 * `reviewChecklist`, which hands its caller a `Submission` to send and check.
 * `parseChecklistSegmentsToRequest` builds what `updateChecklistSegments` sends.
 */
import { Injectable, inject } from '@angular/core';
import { ApiHttpService, query } from '../core/api/api-http.service';
import { UserError } from '../core/api/failure';
import { plainNumber } from '../core/plain-number';
import { type Person, presentIn, textsIn } from '../people/person';
import { RoleService } from '../people/role.service';
import type { Submission } from '../records/open-record';
import type {
  ChecklistReview,
  DetailsRequest,
  ScreenSegment,
  SegmentRequest,
  SsChecklistConfig,
  SsChecklistListRow,
  SsChecklistRecord,
  SsChecklistSegment,
  TypeCode,
} from './checklist';
import { storedSegment } from './equipment';

/** The requests for site checklists. */
@Injectable({ providedIn: 'root' })
export class ChecklistService {
  private readonly api = inject(ApiHttpService);
  private readonly roles = inject(RoleService);

  /**
   * The result may be null or lack an `_id`, so a caller needs another way to find the new draft,
   * such as `getChecklists`.
   */
  createDraft(): Promise<{ _id?: string } | null> {
    return this.api.post({}, 'ssta-sska/draft-checklist-request');
  }

  /**
   * A field left undefined drops out of the JSON and is emptied on the server, so pass the whole
   * form even to change one value.
   */
  async updateDetails(details: DetailsRequest): Promise<void> {
    await this.api.put(details, 'ssta-sska/update-checklist-details');
  }

  /** Whether everyone on the checklist is eligible for the work. */
  checkEligibilityForGroupTeammembers(_id: string): Promise<boolean> {
    const call = 'ssta-sska/checklist-team-members-role-eligibility-check';
    return this.roles.isCertified(call, _id, 'SSTA_SSKA_CHECKLIST');
  }

  /** Finds people who may supervise work in a state, for a value of the division's top level. */
  getPiList(stateId: string, valueId: string, search: string): Promise<Person[]> {
    const place = {
      administrative_division_id: stateId,
      division_value_id: valueId,
      ic_passport_name: search,
    };
    return this.api
      .get<Person[]>(`user-role-eligibility/eligible-supervisors-for-checklist?${query(place)}`)
      .then(presentIn);
  }

  getChecklistConfig(tenantId: string, type: TypeCode): Promise<SsChecklistConfig[]> {
    const company = { tenant_id: tenantId, checklist_config_type: type };
    return this.api.get<SsChecklistConfig[]>(`ssta-sska-config?${query(company)}`).then(presentIn);
  }

  /** Submits the checklist, also again after a rejection. */
  async updateChecklistSegments(request: SegmentRequest): Promise<void> {
    await this.api.put(request, 'ssta-sska/update-checklist-segment');
  }

  /** The checklists of the signed-in role, in the server's order. */
  getChecklists(): Promise<SsChecklistListRow[]> {
    return this.api.get<SsChecklistListRow[]>('ssta-sska/get-checklist-list').then(presentIn);
  }

  async getChecklistById(id: string): Promise<SsChecklistRecord> {
    // The server answers with a list even for one id. If no record is in it, the user gets a
    // readable error instead of an undefined record.
    const [record] = presentIn(await this.api.get<SsChecklistRecord[]>(`ssta-sska/${id}`));
    if (!record) throw new UserError('This checklist is no longer on the server');
    return record;
  }

  reviewChecklist(review: ChecklistReview): Submission<SsChecklistRecord> {
    return {
      send: () => this.api.put(review, 'ssta-sska/review-checklist'),
      // Judges by a record, not by the response to `send`, so a decision can be recognised even if
      // its response was lost.
      isDone: ({ checklist_status, review_comment }) => {
        // Only the newest comment counts: with `['Too few', 'No photo']` stored, a review saying
        // `No photo` is done, one saying `Too few` isn't. Without a comment the status decides
        // alone.
        const hasComment = !review.review_comment || textsIn(review_comment).at(-1) === review.review_comment;
        return checklist_status === review.checklist_status && hasComment;
      },
    };
  }

  /** The request also has fields that only the screen uses, because stored records have always had them. */
  parseChecklistSegmentsToRequest(_id: string, segments: ScreenSegment[]): SegmentRequest {
    return {
      _id,
      checklist_segment: segments.map((segment) => {
        // The quantity may still be typed text. What gives no usable number is sent as 0.
        const equipment = segment.equipmentsData.map((item) => ({
          ...item,
          quantity: plainNumber(item.quantity) || 0,
        }));
        // The spread has to come first: at the end it would bring back the unconverted quantities
        // and the screen's own photo objects.
        return {
          ...segment,
          equipment,
          equipmentsData: equipment,
          images: segment.images?.map(({ file, url }) => ({ fileUrl: file, serverUrl: url })),
          image_urls: segment.images?.map(({ url }) => url),
        };
      }),
    };
  }

  parseChecklistSegmentsFromRequest(segments: SsChecklistSegment[]): ScreenSegment[] {
    // Missing segments are dropped before the conversion, so positions in the result can differ
    // from those in the stored list.
    return presentIn(segments).map(storedSegment);
  }
}
