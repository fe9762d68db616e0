import { inject } from '@angular/core';
import { UserError } from '../core/api/failure';
import { isEquivalent, mergeFields } from '../core/merging';
import { MinuteClockService } from '../core/device/minute-clock.service';
import { formDraft } from '../core/ui/form-draft';
import type { Named } from '../orders/assessment-types.service';
import type { ProjectChoice } from '../orders/project-number';
import { type BegunMembers, storedMember } from '../people/field-team';
import { type FieldTeamMember, type Person, presentIn, textsIn } from '../people/person';
import type { ChosenIds } from '../places/division-cascade.component';
import { type Site, markedPosition, storedPosition } from '../places/site';
import { type DetailsRequest, type SsChecklistRecord, isDraft } from './checklist';
import { ChecklistService } from './checklist.service';
import { OpenSiteChecklistService } from './open-site-checklist';

/** The form of a draft's first three steps. It includes all that the server has, because the server empties missing fields. */
export interface Description {
  /** With the number of the contractor whose order it is. */
  order: ProjectChoice & { vendorNumber?: string | null };
  /** A type's code. */
  type: string;
  work: Named | undefined;
  site: Site | undefined;
  /** The place with its Supervisor, who is responsible only there. */
  place: ChosenIds & { stateId: string };
  /** Only if chosen on this phone: the server returns just the id. */
  supervisor?: Person;
  /** Undefined before the first member was added. */
  team: FieldTeamMember[] | undefined;
  /** The member who is being added. */
  begun?: BegunMembers;
}

export function detailsRequest(_id: string, described: Description): DetailsRequest {
  const { order, type, work, site, place, team } = described;
  return {
    _id,
    checklist_type: type,
    checklist_details: {
      order_number_category: order.category,
      vendor_number: order.vendorNumber ?? null,
      checklist_title: order.number,
      checklist_location: site && [site.latitude, site.longitude],
      type_work_id: work?._id,
      type_work: work?.name,
      administrative_division_id: place.stateId,
      checklist_coordinate: site && { ...markedPosition(site), address: site.address ?? null },
      division_value_ids: place.value_ids,
      division_id: place.division_id,
      supervisor_id: place.person_id,
      field_team_members: team && (team.length ? team : null),
    },
  };
}

/** The form of a stored draft. */
export function describedIn(stored: Pick<SsChecklistRecord, keyof DetailsRequest>): Description {
  const details = stored.checklist_details ?? {};
  const { type_work_id, type_work = '', supervisor_id, field_team_members } = details;
  const position = storedPosition(details.checklist_location?.[0], details.checklist_location?.[1]);
  return {
    order: {
      category: details.order_number_category ?? '',
      number: details.checklist_title ?? '',
      vendorNumber: details.vendor_number,
    },
    type: `${stored.checklist_type ?? ''}`,
    work: type_work_id ? { _id: type_work_id, name: type_work } : undefined,
    site: position && { ...position, address: details.checklist_coordinate?.address ?? null },
    place: {
      stateId: details.administrative_division_id ?? '',
      division_id: details.division_id ?? '',
      value_ids: textsIn(details.division_value_ids),
      person_id: supervisor_id,
    },
    team: field_team_members === undefined ? undefined : presentIn(field_team_members).map(storedMember),
  };
}

/** Merges the forms of two phones on which the same user describes the checklist. */
export function mergeDescriptions(local: Description, base: Description, remote: Description): Description {
  // The server doesn't store these two.
  const { supervisor, begun } = local;
  const { team, ...all } = mergeFields(local, base, remote);
  // Nor does it store when the position was taken: that alone is no change of the site.
  const { site } = isEquivalent(storedSite(local), storedSite(base)) ? remote : local;
  // The same person may also have been added on another phone, with another photo.
  const indexOf = (id: string) => team!.findIndex(({ team_member_id }) => team_member_id === id);
  const once = team?.filter(({ team_member_id: id }, index) => !id || indexOf(id) === index);
  return { ...all, site, team: once, supervisor, begun };
}

/** The part of the site that the server stores. */
function storedSite({ site }: Description): Site | undefined {
  return site && { ...site, locatedAt: undefined, accuracy: undefined };
}

/** Whether the first step is done: no later one can be saved without it. */
export function hasInformation({ order, type, work, site, place }: Description): boolean {
  return !!(order.number && type && work && site && place.stateId);
}

export const STEPS = {
  information: 'requester-ss-info',
  division: 'requester-ss-member',
  team: 'requester-ss-add-member',
  equipment: 'requester-ss-checklist',
} as const;

/** The step that "Edit" opens: a draft's first incomplete one, otherwise the equipment. */
export function stepToEdit(record: SsChecklistRecord) {
  if (!isDraft(record)) return STEPS.equipment;
  const stored = describedIn(record);
  if (!hasInformation(stored) || !stored.place.person_id) return STEPS.information;
  return stored.team ? STEPS.equipment : STEPS.team;
}

/** The form that the first three steps of the open draft share. */
export function description() {
  const checklists = inject(ChecklistService);
  const minuteClock = inject(MinuteClockService);
  const open = inject(OpenSiteChecklistService);
  const { _id } = open.current;
  const described = formDraft<Description>({
    form: 'site-description',
    recordId: _id,
    fromRecord: () => describedIn(open.current),
    compareBy: (entered) => detailsRequest(_id, entered),
    merge: mergeDescriptions,
  });
  return Object.assign(described, {
    /** Saves the form. Throws if the server refuses a member of the team; the form is stored even then. */
    save: async () => {
      const { site: located } = described();
      // Only the first step shows the position, and removes it on another day.
      const isExpired = !!located?.locatedAt && minuteClock.isExpired(located.locatedAt);
      // If the position has expired on this phone, the recorded one stays.
      const site = (isExpired ? undefined : located) ?? describedIn(open.current).site;
      if (isExpired && !site) {
        await open.openStep(STEPS.information);
        throw new UserError('The position is from another day. Locate the site again.');
      }
      // As the server will return it.
      described.patch({ ...describedIn(detailsRequest(_id, { ...described(), site })), site });
      await open.submit({
        draft: described,
        send: async () => {
          if (isDraft(open.current)) return checklists.updateDetails(detailsRequest(_id, described()));
          await open.openStep('requester-ss-details');
          throw new UserError('This checklist has been submitted. Only its equipment can still be changed.');
        },
      });
      await open.refresh();
      await open.requireEligible();
    },
  });
}
