/*
 * Records who is audited and who verifies, then decides whether the checklist continues with the
 * stop-work screen or with the assessment. Edits go through `enter` into a draft tied to the
 * record's id, and `missing` reports the first gap in it. `next` asserts that a leader and a
 * verifier exist, so it depends on `missing` being undefined. `toEntry` turns each member into the
 * server's form.
 */
import { Component, computed, inject } from '@angular/core';
import { AuthService } from '../../core/session/auth.service';
import { action } from '../../core/ui/action';
import { formDraft } from '../../core/ui/form-draft';
import { FormEndComponent } from '../../core/ui/form-end.component';
import { issueAt } from '../../core/ui/form-issue';
import { removeCharacters } from '../../core/ui/remove-characters';
import type { Person } from '../../people/person';
import { PersonSearchComponent } from '../../people/person-search.component';
import { ChecklistScreenComponent } from '../../records/checklist-screen.component';
import type { CmTeam, CmTeamMemberEntry } from '../checklist-record';
import { ChecklistCmService } from '../checklist-cm.service';
import { OpenChecklistService } from '../open-checklist';

/** A member of the audited team: a user, or a person without an account. */
interface Member {
  /**
   * At most one of the two fields is in use. If both are absent, the row is still blank.
   */
  person?: Person;
  byHand?: ByHand;
}

interface ByHand {
  name: string;
  number: string;
}

interface Team {
  leader?: Person;
  members: Member[];
  verifier?: Person;
}

/** The audited team, and the verifier of the assessment. */
@Component({
  selector: 'app-qa-cm-members',
  imports: [ChecklistScreenComponent, FormEndComponent, PersonSearchComponent],
  templateUrl: './qa-cm-members.page.html',
  styles: `
    /* Names and numbers are recorded in capitals. */
    input:not(:placeholder-shown) {
      text-transform: uppercase;
    }
  `,
})
export class QaCmMembersPage {
  private readonly auth = inject(AuthService);
  private readonly checklists = inject(ChecklistCmService);
  protected readonly open = inject(OpenChecklistService);
  private readonly checklist = this.open.current.record;

  protected readonly team = formDraft<Team>({
    form: 'checklist-team',
    recordId: this.checklist._id,
    // Starts with one blank row, so there is a member to fill in.
    fromRecord: () => ({ members: [{}] }),
  });
  protected readonly enter = this.team.patch;
  protected readonly missing = computed(() => {
    const { leader, members, verifier } = this.team();
    if (!leader) return issueAt('Auditee Team Leader');
    if (!verifier) return issueAt('Verifier');
    // True if exactly one of the two is filled in. A row with the name 'Ann' and no number is
    // incomplete, while a row with neither passes here and is dropped by `toEntry`.
    const incomplete = members.findIndex(({ byHand }) => byHand && !byHand.name !== !byHand.number);
    if (incomplete < 0) return undefined;
    // The place of the issue joins the lacking field and the row's index: a missing number in the
    // third row gives 'number-2'.
    const lacking = members[incomplete].byHand!.name ? 'number' : 'name';
    return issueAt(`${lacking}-${incomplete}`, "A team member's name or number is missing");
  });

  /** Finds people who aren't in the audited team yet. */
  protected readonly findAudited = (text: string): Promise<Person[]> => {
    const { leader, members } = this.team();
    // Collects the ids of the leader and of members with an account. Members entered by hand have
    // no id and add nothing.
    const userIds = [leader, ...members.map(({ person }) => person)].flatMap((person) => person?._id ?? []);
    return this.checklists.searchTeamLeader(this.checklist._id, text, userIds);
  };
  protected readonly findVerifier = (text: string) =>
    this.checklists.searchVerifier(this.checklist._id, text);

  protected enterMember(index: number, member: Member): void {
    // `with` returns a new array and leaves the draft's own one unchanged. It throws a RangeError
    // if the index is outside the list.
    this.enter({ members: this.team().members.with(index, member) });
  }

  protected enterByHand(index: number, changed: Partial<ByHand>): void {
    // Builds the member from `byHand` alone, so typing in a row removes a person chosen there
    // earlier.
    this.enterMember(index, { byHand: { ...this.team().members[index].byHand!, ...changed } });
  }

  /** An identity number has only letters and digits. */
  protected enterNumber(index: number, field: HTMLInputElement): void {
    this.enterByHand(index, { number: removeCharacters(field, /[^a-z0-9]/i) });
  }

  protected readonly next = action(async () => {
    const { leader, members, verifier } = this.team();
    // Fetched before anything is sent, because the user's id goes into the update as the assessor.
    const assessor = await this.auth.getCurrentUser();
    const team: CmTeam = {
      auditee: { team_leader_id: leader!._id, auditee_team_members: members.flatMap(toEntry) },
      qa: {
        assessor_id: assessor!.user._id,
        assessor_image_url: '',
        assessor_team_members: [],
        verifier_id: verifier!._id,
        verifier_image_url: '',
      },
    };
    await this.checklists.updateMembers(this.checklist._id, team);
    // Matches by name, since the record stores the mode's name and not an id. If this request
    // fails, the team is already saved but the draft remains, and another "Next" sends the same
    // team again.
    const mode = (await this.checklists.getMode()).find(
      ({ name }) => name === this.checklist.checklist_project_details?.mode,
    );
    await this.open.refresh();
    this.team.discard();
    // A mode that isn't found counts as one without stop-work, and leads straight to the
    // assessment.
    await this.open.openStep(mode?.stop_work_enabled ? 'qa-cm-stop' : 'qa-cm-assess');
  });
}

/** The member as the server expects it. Empty fields add no member. */
function toEntry({ person, byHand }: Member): CmTeamMemberEntry[] {
  if (person) return [{ team_member_id: person._id, team_member_type: 1 }];
  // A number without a name can't get this far, because `missing` reports it first.
  if (!byHand?.number) return [];
  // The style sheet only displays capitals, and the draft keeps the text as typed. The conversion
  // happens here: 'ab12' is sent as 'AB12'.
  const [full_name, identity_number] = [byHand.name, byHand.number].map((text) => text.toUpperCase());
  return [{ full_name, team_member_image_url: '', identity_number, team_member_type: 2 }];
}
