/*
 * Collects which equipment is available, how many of each and the photos, and submits them. The
 * segments come from the record or, for a new checklist, from the company's configuration, while
 * the user's answers live apart in the draft `answers`. `segments` lays the answers over the
 * segments, and the warnings, the missing issue and the request all derive from that result.
 * `submit` first narrows the draft to what is on screen, then checks eligibility, sends, and
 * discards the draft only at the end.
 */
import { Component, computed, inject } from '@angular/core';
import { AuthService } from '../../core/session/auth.service';
import { tenantOf } from '../../core/session/sign-in-record';
import { keyOf } from '../../core/key-of';
import { mergeFields } from '../../core/merging';
import { action } from '../../core/ui/action';
import { detailsOf } from '../../core/ui/details-of';
import { formDraft } from '../../core/ui/form-draft';
import { FoldComponent } from '../../core/ui/fold.component';
import { FormEndComponent } from '../../core/ui/form-end.component';
import { loadable } from '../../core/ui/loadable';
import { WaitingComponent } from '../../core/ui/waiting.component';
import { nameOf, presentIn, textsIn } from '../../people/person';
import { UsersService } from '../../people/users.service';
import { RecordSectionsComponent } from '../../records/record-sections.component';
import { PhotoSlotComponent } from '../../photos/photo-slot.component';
import { PhotosService } from '../../photos/photos.service';
import { ChecklistScreenComponent } from '../../records/checklist-screen.component';
import { comparableSections } from '../../records/section';
import { typeName } from '../checklist';
import { ChecklistRecordComponent } from '../checklist-record.component';
import { ChecklistService } from '../checklist.service';
import {
  type Answers,
  answersIn,
  availableIn,
  emptySegments,
  hasAvailable,
  isSubmitted,
  keyOfItem,
  missing,
  missingIn,
  withAnswers,
} from '../equipment';
import { STEPS } from '../description';
import { OpenSiteChecklistService } from '../open-site-checklist';
import { recordedWork } from '../recorded-site-checklist';

/**
 * All that the draft holds. `open` and `agreed` aren't taken from the record: they start empty and
 * false.
 */
interface Entered extends Answers {
  /** For SSTA: the user declares to be qualified to climb the pole. */
  agreed: boolean;
}

/** The crew's equipment and its photos, for a new checklist or a correction. */
@Component({
  selector: 'app-requester-ss-checklist',
  imports: [
    ChecklistRecordComponent,
    ChecklistScreenComponent,
    FoldComponent,
    FormEndComponent,
    PhotoSlotComponent,
    RecordSectionsComponent,
    WaitingComponent,
  ],
  templateUrl: './requester-ss-checklist.page.html',
  styleUrl: './requester-ss-checklist.page.css',
})
export class RequesterSsChecklistPage {
  private readonly auth = inject(AuthService);
  private readonly checklists = inject(ChecklistService);
  protected readonly open = inject(OpenSiteChecklistService);
  private readonly photos = inject(PhotosService);
  private readonly users = inject(UsersService);
  /** The recorded segments, if there are any. */
  private readonly stored = computed(() => {
    // Undefined rather than an empty list, because `segments` falls back with `??` and `opening`
    // asks for the configuration only without stored segments. An empty array would block both.
    const segments = presentIn(this.open.current.checklist_segment);
    return segments.length ? this.checklists.parseChecklistSegmentsFromRequest(segments) : undefined;
  });

  private readonly supervisor = computed(() => this.open.current.checklist_details?.supervisor_id ?? '');
  private readonly nameById = detailsOf(
    () => textsIn(this.supervisor()),
    (id) => this.users.getSelectedHighRiskPermitUserById(id).then(nameOf),
  );
  /**
   * Without an id the Supervisor is left out. With an id whose name isn't there, a placeholder
   * shows that somebody is chosen; otherwise the name is shown.
   */
  protected readonly about = computed(() => {
    const id = this.supervisor();
    return recordedWork(this.open.current, id && (this.nameById(id) ?? 'Name not loaded'));
  });
  /** An approved checklist is shown as recorded, without the user's draft. */
  protected readonly isApproved = computed(() => this.open.current.checklist_status === 'APPROVED');
  private readonly type = computed(() => `${this.open.current.checklist_type ?? ''}`);
  protected readonly answers = formDraft<Entered>({
    form: 'site-equipment',
    recordId: this.open.current._id,
    // A recorded quantity of 2 becomes "2", and 0 becomes an empty text. A new checklist has no
    // stored segments, so it starts without answers and `withAnswers` fills in unticked items.
    fromRecord: () => ({ ...answersIn(this.stored() ?? []), open: {}, agreed: false }),
    // Equipment and photos are merged from the three states. The opened cards and the declaration
    // keep their local values through the spread.
    merge: (local, base, remote) => ({
      ...local,
      items: mergeFields(local.items, base.items, remote.items),
      photos: mergeFields(local.photos, base.photos, remote.photos),
    }),
    // Opening a card or agreeing isn't a difference from the record; only equipment and photos are
    // compared.
    compareBy: ({ items, photos }) => [items, photos],
    // The equipment depends on the work, the team and the Supervisor.
    dependsOn: () => [
      this.isApproved(),
      comparableSections(recordedWork(this.open.current, this.supervisor())),
    ],
    // The declaration must be given again after the draft expires, while the other answers are
    // kept.
    expire: (entered) => ({ ...entered, agreed: false }),
  });

  /**
   * Compares the name that `typeName` gives, not the recorded type itself.
   */
  private readonly climbs = computed(() => typeName(this.type()) === 'SSTA');
  protected readonly isUndeclared = computed(() => this.climbs() && !this.answers().agreed);

  /** The company's list of equipment, for a new checklist. */
  protected readonly opening = loadable(
    () => (this.stored() ? undefined : this.type()),
    async (type) => {
      // Needs a signed-in user; without one this line throws.
      const tenant = tenantOf(this.auth.currentUserHR()!.user);
      return emptySegments(await this.checklists.getChecklistConfig(tenant, type));
    },
  );
  /**
   * Undefined until the configuration has loaded. The answers replace the recorded ticks and
   * quantities: an item without an answer shows as unticked and uncounted even if the record says
   * otherwise, so recorded values reach the screen only through `fromRecord`.
   */
  protected readonly segments = computed(() => {
    const segments = this.stored() ?? this.opening.value();
    return segments && withAnswers(segments, this.answers());
  });
  /**
   * Approval outranks all other issues, and the photo service is asked last. While the segments
   * are loading, the empty list already counts as nothing ticked, so there is an issue until they
   * arrive.
   */
  protected readonly missing = computed(() => {
    if (this.isApproved()) {
      return { text: 'The Supervisor has approved this checklist. It can no longer be changed.' };
    }
    return missing(this.segments() ?? [], this.isUndeclared()) ?? this.photos.missing();
  });
  protected readonly keyOf = keyOf;
  protected readonly keyOfItem = keyOfItem;
  protected readonly availableIn = availableIn;
  protected readonly hasAvailable = hasAvailable;

  /**
   * May be called only once the segments have loaded.
   */
  protected warningsOf(index: number): string[] {
    return missingIn(this.segments()!, index).map(({ text }) => text);
  }

  constructor() {
    this.open.watch(this.answers);
  }

  /**
   * `Part` ties the answer's type to the map it goes into, so a photo list can't be stored as an
   * item. The spread carries the other keys over, because the map is replaced as a whole.
   */
  protected enter<Part extends keyof Answers>(part: Part, key: string, answer: Answers[Part][string]): void {
    this.answers.patch({ [part]: { ...this.answers()[part], [key]: answer } });
  }

  /** A removed tick counts as no answer. */
  protected answer(key: string, available: boolean, quantity: string): void {
    // False becomes undefined, as in `answersIn`. An item recorded as unticked with quantity 0
    // therefore equals one that was ticked and then unticked with the quantity emptied.
    this.enter('items', key, { available: available || undefined, quantity });
  }

  protected readonly submit = action(async () => {
    const segments = this.segments()!;
    // Only the answers on screen, as the server will return them: the draft may have others from another type.
    this.answers.patch(answersIn(segments));
    // Built before sending, from the same segments that the draft was just narrowed to. The
    // declaration is added only for the type that requires it.
    const request = this.checklists.parseChecklistSegmentsToRequest(this.open.current._id, segments);
    if (this.climbs()) request.is_qualified_TA = this.answers().agreed;
    await this.open.submit({
      draft: this.answers,
      // Eligibility comes first: a refusal throws, so nothing is sent, and the user lands on the
      // team step. Checklists that are no longer drafts pass without asking the server.
      send: async () => {
        await this.open.requireEligible(STEPS.team);
        await this.checklists.updateChecklistSegments(request);
      },
      isDone: isSubmitted,
    });
    // Reached only if submitting didn't throw; after a failure the answers remain in the draft.
    this.answers.discard();
    await this.open.backToList();
  });
}
