/*
 * Describes what users can do with one confined-space permit as a table of acts, and runs it
 * through `testStories` with four sets of phones and starting states. An act tells when it is
 * offered, then operates the real page. Acts that send something return a tap: the call, a
 * function that starts it, a check that the record shows the result, and the values it relied on.
 * The others only change drafts or open a page. Protected members of the pages are reached with
 * brackets, which TypeScript allows.
 */
import type { Type } from '@angular/core';
import { confinedSpacePermit } from '../../../permit-server/demo/permits.ts';
import type { Permit } from '../../../permit-server/permits/permit.ts';
import type { World } from '../../../permit-server/world.ts';
import { tapToEnd } from '../../testing/ending';
import { type Act, type Kind, type Phone, type Tap, testStories } from '../../testing/stories';
import { GASES } from '../confined-work/gas';
import { readIn } from '../confined-work/gas-readings';
import { isHotWork } from '../confined-work/hot-work';
import { partsOf } from '../confined-work/confined-space-work';
import { STAND_BY_PHOTOS, photoMembers } from '../confined-work/stand-by-photos';
import { permitWarnings } from '../confined-work/warnings';
import { isDeclarationExpired } from '../core/dates';
import { isEquivalent } from '../core/merging';
import { AcknowledgementComponent } from '../permits/acknowledgement.component';
import { type OpenPermit, OpenPermitService } from '../permits/open-permit';
import { PermitEndingComponent } from '../permits/permit-ending.component';
import type { PermitRecord } from '../permits/permit-record';
import { AeDeclareEntryPage } from './ae-declare-entry/ae-declare-entry.page';
import { AeHealthPage } from './ae-health/ae-health.page';
import { AgtGasIntakePage } from './agt-gas-intake/agt-gas-intake.page';
import { AgtGasRecordPage } from './agt-gas-record/agt-gas-record.page';
import { crewOf, isInside } from './crew';
import { mayBeEdited } from './duties';
import { EsAcceptApprovalPage } from './es-accept-approval/es-accept-approval.page';
import { EsMainPage } from './es-main/es-main.page';
import { EsRecordPage } from './es-record/es-record.page';
import { EsWorktypeMemberPage } from './es-worktype-member/es-worktype-member.page';
import { EsWorktypePage } from './es-worktype/es-worktype.page';
import { enteredAs, hotWorkSegment } from './hot-work-draft';
import { OpenConfinedSpacePermit } from './open-confined-space-permit';
import { ApprovalComponent } from './pi-approved/approval.component';
import { RoleRowsComponent } from './role-rows.component';
import { SpRecordPage } from './sp-record/sp-record.page';
import { TabsPage } from './tabs/tabs.page';

type PermitPhone = Phone<Permit, OpenPermitService>;

/** The parts of the permit, as the client reads them. */
const recorded = (permit: Permit) => partsOf(permit as unknown as PermitRecord);
/**
 * Applies the client's own warning rules to the server's permit. The cast only satisfies the
 * compiler and converts nothing.
 */
const warningsOf = (permit: Permit) => permitWarnings(permit as unknown as PermitRecord);
/** The dangers for entrants, and the text of each warning. */
const DANGERS: [words: string, isThere: (permit: Permit) => boolean][] = [
  ['Gas Oxygen 16.5%', (permit) => recorded(permit).form_segment_agt?.second_intake_oxygen === 16.5],
  [
    'gas reading from',
    (permit) => isDeclarationExpired(recorded(permit).form_segment_agt!.second_reading_datetime!),
  ],
  ['Kumar a/l Rajan: Unhealthy', (permit) => declared(permit)['person-kumar'] === false],
];
/** Whether the warnings name exactly the dangers in the permit. */
const matchDangers = (warnings: string[], permit: Permit) =>
  DANGERS.every(([words, isThere]) => warnings.some((one) => one.includes(words)) === isThere(permit));
/**
 * Reads the stored segment back into the form's shape. 'saves the hot work' sends its draft
 * through the same conversion, so the two can be compared.
 */
const hotWorkIn = (permit: Permit) => enteredAs(recorded(permit).form_segment_es);
/** The last health declaration of each entrant. */
const declared = (permit: Permit) =>
  Object.fromEntries(recorded(permit).form_segment_ae.map((one) => [one.ae_id, one.is_healthy]));

/** The hot work without the time of its confirmation, which no screen shows. */
const declaredWork = (permit: Permit) => ({ ...hotWorkIn(permit), agreedAt: undefined });

/** Everything that a user reads before deciding on the permit. */
const content = (permit: Permit) => {
  // The times of the entrants aren't among these values, which is why `end` adds `stays` when the
  // work is closed.
  const { form_segment_agt, form_segment_sp } = recorded(permit);
  const { status, evaluate_comment } = permit;
  return {
    status,
    evaluate_comment,
    hotWork: declaredWork(permit),
    form_segment_agt,
    form_segment_sp,
    healthy: declared(permit),
  };
};

/** The permit as the user's screen shows it, or would after opening it. */
const shown = ({ open, duty, record }: PermitPhone): Partial<OpenPermit> & Pick<OpenPermit, 'record'> =>
  open?.current ?? ({ record: { permit_status: record.status }, own: duty } as unknown as OpenPermit);

/** The user was told that not everyone is out, and does something else first. */
const isTold = ({ failure }: PermitPhone) => /everyone is out/i.test((failure as Error)?.message);

/**
 * Goes by the stored record and not by the phone's screen, which may be behind. An act offered on
 * this basis may therefore have to refresh first, as `end` and `exitOf` do. `hasDuty` and
 * `mayEdit` ask what the screen shows instead.
 */
const isAtWork = ({ role, record }: PermitPhone) => role === 'ES' && record.status === 'ACCEPTED';

/** Whether the user's row in the permit asks for one of these. */
const hasDuty =
  (who: string, ...duties: string[]) =>
  (phone: PermitPhone) =>
    phone.role === who && duties.includes((shown(phone).own ?? phone.duty).role_action);

/**
 * Applies the client's own rule. On a phone with nothing open, `shown` supplies just the status
 * and the user's duty, so `mayBeEdited` has to get by with those two.
 */
const mayEdit = (who: string) => (phone: PermitPhone) =>
  phone.role === who && mayBeEdited(shown(phone) as OpenPermit);
/**
 * Adds the draft status for the Entry Supervisor. The role is tested again because the first half
 * is also false for other roles, and they mustn't pass by status alone.
 */
const mayWrite = (phone: PermitPhone) =>
  mayEdit('ES')(phone) || (phone.role === 'ES' && shown(phone).record.permit_status === 'DRAFT');

/** A decision on a page. By default, it relies on everything that the permit says. */
const tap =
  <T extends object>(
    type: Type<T>,
    call: string,
    go: (page: T) => Promise<unknown>,
    isShown: (record: Permit) => boolean,
    dependsOn: Tap<Permit>['dependsOn'] = content,
  ) =>
  async (phone: PermitPhone): Promise<Tap<Permit>> => {
    // The page is shown first because `phone.open` may be unset until then; the next line relies
    // on it.
    const page = await phone.show('record', type);
    const warnings = phone.open!.warnings();
    // The warnings are those on the screen now, but the record is read when the check runs. If
    // Kumar declares "Unhealthy" in between, his danger exists while the list lacks his name, so
    // the result is false. A tap with its own `dependsOn`, such as cancelling, gets no such check.
    const isWarned = dependsOn === content ? () => matchDangers(warnings, phone.record) : undefined;
    return {
      call,
      go: () => go(page),
      isShown: () => isShown(phone.record),
      dependsOn,
      isDecision: true,
      isWarned,
    };
  };

/**
 * Decides as the Permit Issuer. The approval component supplies the handlers, and the role rows
 * are built as well because they show warnings of their own.
 */
async function decide(phone: PermitPhone, choice: 'approved' | 'rejected'): Promise<Tap<Permit>> {
  const approval = await phone.show('record', ApprovalComponent);
  const rows = phone.part(RoleRowsComponent, { of: phone.open!.permit, review: true });
  const inputs = { decide: approval['decide'], leave: approval['leave'] };
  // The comment is taken out of the tap, since only `isShown` needs it.
  const { comment, ...tap } = phone.decide(choice, inputs);
  // An approval also counts as shown once the Entry Supervisor has accepted it, because the status
  // has then moved on from APPROVED to ACCEPTED. A comment has to be the last one stored: with
  // status REJECTED but another text at the end, the result is false. Without a comment, the
  // status is enough.
  const isShown = ({ status, evaluate_comment } = phone.record) =>
    (choice === 'rejected' ? ['REJECTED'] : ['APPROVED', 'ACCEPTED']).includes(status) &&
    (!comment || evaluate_comment.at(-1) === comment);
  const inRows = (rows['rows']() ?? []).flatMap((row) => rows['warnings'](row));
  // Two separate lists: what the rows display, and what the open permit reports. Each has to name
  // the dangers by itself, so a warning missing from one isn't made up for by the other.
  const warningLists = [[...inRows, ...rows['firstWarnings']()], phone.open!.warnings()];
  const isWarned = () => warningLists.every((warnings) => matchDangers(warnings, phone.record));
  return { ...tap, call: 'evaluate-permit-request', isShown, dependsOn: content, isWarned };
}

/** When each entrant went in and came out. */
const stays = ({ rows }: Permit) => rows.map(({ entry_time, exit_time }) => [entry_time, exit_time]);

/**
 * Prepares the closing or the termination of the work. The result is undefined if closing is still
 * held up, and then nothing is sent.
 */
async function end(
  phone: PermitPhone,
  call: 'close' | 'terminate',
  status: string,
): Promise<Tap<Permit> | undefined> {
  const console = await phone.show('record', EsMainPage);
  // The act is offered by the stored status, so the console may still show an earlier state. One
  // refresh has to be enough to bring up the control; otherwise the next line fails the story.
  if (!console['controls']()?.end) await phone.open!.refresh();
  if (!console['controls']()!.end) throw new Error('The screen offers no way to end the work');
  const page = phone.part(PermitEndingComponent, { words: {}, home: '', highRisk: false });
  // A photo that is present and still current is kept. A new one is stored with the stays known to
  // this phone at that moment, so that it belongs to a certain state of the crew.
  if (!page['photo']() || page['isPhotoOutdated']()) {
    const photo = await phone.photograph();
    page['photo'].set({ ...photo, takenAt: Date.now(), stays: phone.open!.stays() });
  }
  // Applies to closing only. Termination goes on even if there is an issue, and its `dependsOn`
  // names nothing that it relies on.
  if (call === 'close' && page['closingIssue']()) return undefined;
  return {
    ...tapToEnd(phone, page, call, status),
    // Closing relies on who is or was inside.
    dependsOn: call === 'close' ? (permit) => [content(permit), stays(permit)] : () => undefined,
    isDecision: true,
  };
}

/** The ids of the entrants who are inside. */
const inside = (permit: Permit) =>
  crewOf({ record: permit, roles: permit.rows } as unknown as OpenPermit)
    .filter(isInside)
    .map(({ role_user_id }) => role_user_id);

/** Records an entrant's exit. The console has to offer that, at the latest after a refresh. */
const exitOf = (entrant: string): Act<Permit, OpenPermitService> => ({
  // The entrant must be inside according to the stored record, whatever this phone shows.
  isOffered: (phone) => isAtWork(phone) && inside(phone.record).includes(entrant),
  act: async (phone) => {
    const page = await phone.show('record', EsMainPage);
    const rows = phone.part(RoleRowsComponent, { of: phone.open!.permit });
    // A function, because the search is repeated after the refresh. The row alone isn't enough: an
    // entrant who is already out can still have one, so `isInside` is tested too.
    const find = () => rows['rows']().find((row) => row.role_user_id === entrant && isInside(row));
    if (!find()) await phone.open!.refresh();
    const row = find();
    if (!row) throw new Error(`The exit of ${entrant} can't be recorded`);
    return {
      call: 'update-ae-exit-time',
      go: () => page['declareExit'](row),
      // Looks only at whether the entrant is still inside, so an exit recorded from another phone
      // satisfies it as well.
      isShown: () => !inside(phone.record).includes(entrant),
      dependsOn: () => undefined,
      isDecision: true,
    };
  },
});

/** Takes the whole gas test again, with this oxygen value in the second reading. */
const measures =
  (oxygen: number) =>
  async (phone: PermitPhone): Promise<Tap<Permit>> => {
    const now = Date.now();
    const detector = await phone.show('record', AgtGasRecordPage);
    const { url } = await phone.photograph();
    // Enters the detector's data on its own page before the readings. The calibration expires 1e9
    // ms from now, about 11.6 days, so it lies ahead of both readings. The one photo serves for
    // all image fields of the test.
    detector['enter']({
      PGD_calibration_expiry_date: now + 1e9,
      PGD_calibration_expiry_date_image_url: url,
      PGD_accessories_image_url: url,
    });
    const page = await phone.show('record', AgtGasIntakePage);
    const readings = page['readings'];
    // Each gas yields two pairs, one for the first and one for the second reading, both with the
    // gas's `max` as the value.
    const values = GASES.flatMap((gas) => [gas.first, gas.second].map((key) => [key, gas.max]));
    // `second_intake_oxygen` has to follow the spread, or the general value would replace it. With
    // 16.5 the stored permit then meets the first entry of `DANGERS`; with 20.9 it doesn't.
    readings.enter({
      ...Object.fromEntries(values),
      second_intake_oxygen: oxygen,
      first_reading_datetime: now,
      first_reading_image_url: url,
      second_reading_datetime: now,
      second_reading_image_url: url,
    });
    phone.touches('gas test');
    // Taken before sending, so that later changes to the draft don't alter what is expected. The
    // stored segment goes through `readIn` too, and a permit without a gas test is compared as an
    // empty one.
    const test = readIn(readings.test());
    return {
      call: 'update-work-type-form',
      go: () => page['submit'](),
      isShown: () => isEquivalent(readIn(recorded(phone.record).form_segment_agt ?? {}), test),
      dependsOn: (permit) => recorded(permit).form_segment_agt,
    };
  };

const declares = (isHealthy: boolean) => async (phone: PermitPhone) => {
  const page = await phone.show('record', AeHealthPage);
  const { role_user_id } = phone.duty;
  // The entrant's id is the name of the touched part, because `parts` spreads the declarations
  // under these ids.
  phone.touches(role_user_id);
  return {
    call: 'update-work-type-form',
    go: () => page['submit'](isHealthy),
    isShown: () => declared(phone.record)[role_user_id] === isHealthy,
    dependsOn: () => undefined,
  };
};

/** Replaces a photo on the last step of the hot-work form. */
const photograph = (slot: 'fireExtinguisher' | 'team') => async (phone: PermitPhone) => {
  const page = await phone.show('hot work', EsWorktypeMemberPage);
  const entered = page['entered'];
  // Read before the patch, which would otherwise overwrite the only reference to the earlier
  // photo. It is undefined if the slot was empty.
  const old = entered()[slot];
  const photo = await phone.photograph();
  entered.patch({ [slot]: photo });
  phone.touches(slot);
  // No tap is returned: 'saves the hot work' is the act that submits this draft.
  await phone.replace([old], photo);
};

/**
 * What the four stories share. Each adds its own phones and starting states. An act whose role has
 * no phone in a story finds nobody to perform it.
 */
const permit: Omit<Kind<Permit, OpenPermitService>, 'phones' | 'begin'> = {
  open: OpenConfinedSpacePermit,
  as: OpenPermitService,
  // The keys are the names that acts pass to `phone.touches`: 'gas test', 'stand-by', the ids of
  // entrants, and the fields of the hot-work form. A renamed key has to be changed in both places.
  parts: (record) => ({
    ...hotWorkIn(record),
    'gas test': recorded(record).form_segment_agt,
    'stand-by': recorded(record).form_segment_sp,
    ...declared(record),
  }),
  acts: {
    'opens the permit': {
      isOffered: ({ open }) => !open,
      // `void` drops the page that `show` resolves to, so the act yields undefined and not
      // something that could be taken for a tap.
      act: async (phone) => void (await phone.show('record', EsRecordPage)),
    },
    'photographs the extinguisher': { isOffered: mayWrite, act: photograph('fireExtinguisher') },
    'photographs the team': { isOffered: mayWrite, act: photograph('team') },
    'adds or removes hot work': {
      isOffered: mayWrite,
      act: async (phone) => {
        const page = await phone.show('hot work', EsWorktypePage);
        // Must be read before `clear`, which wipes the selection that it depends on. Removing hot
        // work is the clearing alone; adding it selects three items on the emptied form, where
        // each toggle switches its item on.
        const isPlanned = !isHotWork(page['declared']());
        page['clear']();
        if (isPlanned) {
          page['toggle']('welding_selected');
          page['toggle']('fire_extinguisher_selected');
          page['toggle']('face_respirator_selected');
        }
        // Both directions report the confirmation and the two equipment photos along with the
        // selection.
        phone.touches('declared', 'agreedAt', 'fireExtinguisher', 'faceRespirator');
      },
    },
    'saves the hot work': {
      isOffered: mayWrite,
      act: async (phone) => {
        const page = await phone.show('hot work', EsWorktypeMemberPage);
        const entered = page['entered'];
        // Without hot work, the draft is sent as it is. Otherwise only gaps are filled: an
        // existing confirmation or photo is kept, so a photo replaced by another act reaches the
        // server.
        if (page['isHotWork']()) {
          if (!entered().agreedAt) page['agree']();
          for (const slot of ['fireExtinguisher', 'faceRespirator'] as const) {
            if (!entered()[slot]) entered.patch({ [slot]: await phone.photograph() });
          }
          phone.touches('agreedAt');
        }
        // The draft is turned into a segment and read back, so whatever the segment doesn't carry
        // is absent here as well and can't cause a false difference.
        const sent = enteredAs(hotWorkSegment(entered()));
        return {
          call: 'update-work-type-form',
          go: () => page['submit'](),
          // Equal contents aren't enough: the permit must also have left DRAFT, and a cancelled
          // one doesn't count.
          isShown: () =>
            isEquivalent(hotWorkIn(phone.record), sent) &&
            !['DRAFT', 'CANCELLED'].includes(phone.record.status),
          dependsOn: hotWorkIn,
        };
      },
    },
    'records safe gas readings': { isOffered: mayEdit('AGT'), act: measures(20.9) },
    'records unsafe gas readings': { isOffered: mayEdit('AGT'), act: measures(16.5) },
    'records the stand-by equipment': {
      isOffered: mayEdit('SP'),
      act: async (phone) => {
        const page = await phone.show('record', SpRecordPage);
        const entered = page['entered'];
        // Fills the empty families, and takes a new `traffic_control_front` photo even if there is
        // one. A complete form thus gets one new photo, and an empty one gets a photo for each
        // family. Repeating the act therefore still changes the record.
        for (const { key } of STAND_BY_PHOTOS) {
          if (!entered().photos[key]?.length || key === 'traffic_control_front')
            page['keep'](key, [await phone.photograph('traffic_cone')]);
        }
        // Supplies the remaining things that `missing` on this page asks for. An earlier
        // certification time is kept.
        entered.patch({
          certifiedAt: entered().certifiedAt ?? Date.now(),
          sign: 'sign-2',
          isTrafficConfirmed: true,
          rescueIsReady: true,
        });
        phone.touches('stand-by');
        const photos = photoMembers(entered().photos);
        return {
          call: 'update-work-type-form',
          go: () => page['submit'](),
          // Compares only members whose name ends in "url". The sign and the certification time
          // aren't checked.
          isShown: () => {
            const { form_segment_sp: stored } = recorded(phone.record);
            return Object.entries(photos).every(
              ([name, url]) =>
                !name.endsWith('url') ||
                isEquivalent({ url }, { url: stored?.[name as keyof typeof stored] }),
            );
          },
          // The equipment is ready for exactly this work.
          dependsOn: (permit) => [permit.status, declaredWork(permit), recorded(permit).form_segment_sp],
        };
      },
    },
    'declares "Healthy"': { isOffered: mayEdit('AE'), act: declares(true) },
    'declares "Unhealthy"': { isOffered: mayEdit('AE'), act: declares(false) },
    'submits the permit': {
      isOffered: hasDuty('ES', 'review and submit', 'review and resubmit'),
      act: tap(
        EsMainPage,
        'review-permit-request',
        (page) => page['submit'](),
        ({ status }) => status === 'SUBMITTED',
      ),
    },
    'acknowledges the rejection': {
      isOffered: hasDuty('ES', 'acknowledge rejection'),
      act: tap(
        EsMainPage,
        'acknowledge-permit-reject',
        (page) => page['edit'](),
        ({ rows }) => rows[0].role_action === 'review and resubmit',
      ),
    },
    'accepts the approval': {
      isOffered: hasDuty('ES', 'pending ES acceptance'),
      act: tap(
        EsAcceptApprovalPage,
        'accept-permit-request',
        (page) => page['acceptPermit'](),
        ({ status }) => status === 'ACCEPTED',
      ),
    },
    'enters the confined space': {
      isOffered: hasDuty('AE', 'declare entry and start work'),
      act: async (phone) => {
        const page = await phone.show('record', AeDeclareEntryPage);
        // Kept from the moment the page was opened, and compared in `isWarned` with the record as
        // it is by then.
        const warnings = page['open'].warnings();
        return {
          call: 'update-ae-entry-time',
          go: () => page['submit'](),
          isShown: () => inside(phone.record).includes(phone.duty.role_user_id),
          // Entering relies on the status and the warnings alone, so a change to the permit that
          // alters neither doesn't matter to the entrant's decision.
          dependsOn: (permit) => [permit.status, warningsOf(permit)],
          isDecision: true,
          isWarned: () => matchDangers(warnings, phone.record),
        };
      },
    },
    'records the exit of Kumar': exitOf('person-kumar'),
    'records the exit of Jamal': exitOf('person-jamal'),
    'approves the permit': {
      isOffered: hasDuty('PI', 'approve or reject'),
      act: (phone) => decide(phone, 'approved'),
    },
    'rejects the permit': {
      isOffered: hasDuty('PI', 'approve or reject'),
      act: (phone) => decide(phone, 'rejected'),
    },
    'cancels the permit': {
      // Cancelling ends the story, so it waits for the other users.
      isOffered: (phone) =>
        phone.role === 'ES' &&
        ['SUBMITTED', 'ACCEPTED'].includes(shown(phone).record.permit_status) &&
        !isTold(phone),
      act: tap(
        TabsPage,
        'cancel-permit-request',
        (page) => page['cancel'](page['open'].id()!, page['open'].current),
        ({ status }) => status === 'CANCELLED',
        ({ status }) => status,
      ),
    },
    'closes the permit': {
      // After being told that someone is still inside, the user isn't offered closing again
      // straight away. Terminating has no such condition, since it is allowed with people inside.
      isOffered: (phone) => isAtWork(phone) && !isTold(phone),
      act: (phone) => end(phone, 'close', 'CLOSED'),
    },
    'terminates the permit': {
      isOffered: isAtWork,
      act: (phone) => end(phone, 'terminate', 'TERMINATED'),
    },
    'acknowledges the completion': {
      isOffered: hasDuty('PI', 'acknowledge completion'),
      act: async (phone) => {
        const page = await phone.show('record', AcknowledgementComponent, { home: '' });
        // A text that is already entered is kept. Otherwise a unique one is used, so that
        // `isShown` can recognise this acknowledgement by its comment.
        const message = page['message']() || phone.uniqueText();
        page['message'].set(message);
        return {
          call: 'acknowledge-permit-complete',
          go: () => page['acknowledge'](),
          isShown: ({ permit_forms } = phone.record) =>
            permit_forms['acknowledge_permit_complete_comment'] === message,
          dependsOn: () => undefined,
          isDecision: true,
        };
      },
    },
  },
};

/**
 * Taken from the parameter of `confinedSpacePermit`, so a state that the demo permits don't know
 * is a type error.
 */
type Beginning = Parameters<typeof confinedSpacePermit>[1];
/**
 * Returns one function per state: `after('accepted', 'entered')` gives two. Both entrants are
 * named here because the exit acts and `DANGERS` refer to them by id.
 */
const after = (...last: Beginning[]) =>
  last.map(
    (last) => (world: World) => confinedSpacePermit(world, last, { ae: ['person-kumar', 'person-jamal'] }),
  );

// One supervisor on two phones can hold different drafts of the same form. There is no gas tester,
// stand-by person or entrant here, so the story stays with the hot work and the decisions on it.
testStories('hot work in a confined space', {
  ...permit,
  phones: {
    Aminah: ['aminah', '1:ES'],
    'Aminah on a second phone': ['aminah', '1:ES'],
    Noraini: ['noraini', '1:PI'],
  },
  begin: after('drafted', 'filled in', 'submitted', 'rejected'),
});

// The gas tester and the stand-by person each have two phones, so either can record from a screen
// that is behind. The start after a rejection leads through its acknowledgement to corrections.
testStories('records before a confined space is entered', {
  ...permit,
  phones: {
    Aminah: ['aminah', '1:ES'],
    Farid: ['farid', '1:AGT'],
    'Farid on a second phone': ['farid', '1:AGT'],
    Siti: ['siti', '1:SP'],
    'Siti on a second phone': ['siti', '1:SP'],
  },
  begin: after('requested', 'filled in', 'rejected'),
});

// One phone per person, with both entrants, so declarations, entries and exits can fall between
// the issuer's and the supervisor's decisions.
testStories('entrants of a confined space', {
  ...permit,
  phones: {
    Aminah: ['aminah', '1:ES'],
    Farid: ['farid', '1:AGT'],
    Kumar: ['kumar', '1:AE'],
    Jamal: ['jamal', '1:AE'],
    Noraini: ['noraini', '1:PI'],
  },
  begin: after('submitted', 'approved', 'accepted', 'entered'),
});

// Begins with the approval accepted, before or after an entry. Two supervisor phones can compete
// to end the work while the entrants still go in. Without a Permit Issuer, the completion isn't
// acknowledged here.
testStories('end of work in a confined space', {
  ...permit,
  phones: {
    Aminah: ['aminah', '1:ES'],
    'Aminah on a second phone': ['aminah', '1:ES'],
    Kumar: ['kumar', '1:AE'],
    Jamal: ['jamal', '1:AE'],
  },
  begin: after('accepted', 'entered'),
});
