import {
  DestroyRef,
  type Signal,
  type WritableSignal,
  computed,
  effect,
  inject,
  signal,
  untracked,
} from '@angular/core';
import { isDeclarationExpired, timeOf } from '../core/dates';
import { SteadyClockService } from '../core/device/steady-clock.service';
import { isEquivalent } from '../core/merging';
import { plainNumber } from '../core/plain-number';
import { type FormIssue, issueAt } from '../core/ui/form-issue';
import { ToastsService } from '../core/ui/toasts.service';
import { photoNeeded } from '../photos/photo';
import { PhotosService } from '../photos/photos.service';
import { GASES, type Gas, isTaken, withoutReadings } from './gas';
import type { AgtSegment } from './confined-space-work';

/** Seconds between the two readings. */
const INTERVAL = 270;
const HOUR = 3_600_000;

/** Whether any of these readings is over an hour old. They no longer show the current air. */
export async function areOldReadings(clock: SteadyClockService, times: number[]): Promise<boolean> {
  const ages = await Promise.all(times.map((time) => clock.age(time)));
  return ages.some((age) => age > HOUR);
}

export const READINGS = [
  {
    which: 'first',
    heading: '1st Reading',
    photo: '1st Gas Reading',
    photoKey: 'first_reading_image_url',
    timeKey: 'first_reading_datetime',
  },
  {
    which: 'second',
    heading: '2nd Reading - 5 minutes interval',
    photo: '2nd Gas Reading',
    photoKey: 'second_reading_image_url',
    timeKey: 'second_reading_datetime',
  },
] as const;
export type NamedReading = (typeof READINGS)[number];

/** The time of the first reading that has expired, as declarations do. The gas test then has to be repeated. */
export function expiredReading(test: AgtSegment, now?: number): number | undefined {
  const times = READINGS.map(({ timeKey }) => timeOf(test[timeKey]));
  return times.find((time) => time && isDeclarationExpired(time, now));
}

/** A gas test as far as it is filled in. */
export interface GasTest {
  test: AgtSegment;
  /** The detector's photos and expiry date that were copied from an earlier permit. */
  copied?: (string | number)[];
  /** When the first reading began, by the clock that users can't set. It restarts with the phone. */
  waitsSince?: number;
  /** When the first value or photo was entered, by the phone's own clock. */
  since?: number;
  /** In a correction, a reading has been changed. */
  isChanged?: boolean;
  /** The readings are taken from the start, even if the record has some by now. The second one has to wait. */
  isNew?: boolean;
}

interface Correction {
  /** The recorded test, while it is valid. */
  sent?: () => AgtSegment | undefined;
  /** If a correction begins with one of these readings, all of that reading has to be taken again. */
  takenAgain?: NamedReading['which'][];
  /** It was sent without a response, and may have been recorded. */
  isUnconfirmed?: () => boolean;
}

export interface GasReadings {
  readonly test: Signal<AgtSegment>;
  readonly secondsLeft: Signal<number | undefined>;
  /** The second reading can't be entered yet. */
  readonly isLocked: Signal<boolean>;
  /** The next thing to enter, or how long the user has to wait for it. */
  readonly missing: Signal<FormIssue | undefined>;
  /** The test, once nothing is missing. */
  readonly complete: Signal<AgtSegment | undefined>;
  enter(changed: AgtSegment): void;
  /**
   * Whether the readings have to be taken again: unsent ones after an hour, recorded ones once they have expired like a
   * declaration.
   */
  areOld(): Promise<boolean>;
  /** The camera opens for a reading. */
  begin(): Promise<void>;
  /** The user has changed a value and left its field. */
  change(reading: NamedReading, gas: Gas): void;
}

/** A gas test as it is sent: its readings are numbers. */
function asMeasured(test: AgtSegment): AgtSegment {
  const keys = GASES.flatMap((gas) => [gas.first, gas.second]);
  return { ...test, ...Object.fromEntries(keys.map((key) => [key, plainNumber(test[key])])) };
}

const TAKEN = [
  'PGD_calibration_expiry_date',
  'PGD_calibration_expiry_date_image_url',
  'PGD_accessories_image_url',
  ...READINGS.flatMap(({ timeKey, photoKey }) => [timeKey, photoKey]),
  ...GASES.flatMap(({ first, second }) => [first, second]),
] as const;

/** The readings and photos of a test, to compare two tests. */
export function readIn(test: AgtSegment): AgtSegment {
  const measured = asMeasured(test);
  return Object.fromEntries(TAKEN.map((name) => [name, measured[name]]));
}

/** Both readings of a gas test, as they are entered on `<app-gas-readings>`. */
export function gasReadings(
  entered: WritableSignal<GasTest>,
  { sent = () => undefined, takenAgain = ['second'], isUnconfirmed = () => false }: Correction = {},
): GasReadings {
  const clock = inject(SteadyClockService);
  const photos = inject(PhotosService);
  const toasts = inject(ToastsService);
  /** Viewing a permit changes nothing, however old its readings are. */
  const isViewed = untracked(photos.isReadonly);

  const test = computed(() => entered().test);
  /** Undefined until the first photo. */
  const secondsLeft = signal<number | undefined>(undefined);
  const isLocked = computed(() => !!entered().isNew && secondsLeft() !== 0);

  const missing = computed(() => {
    for (const { which, photo, photoKey } of READINGS) {
      const left = secondsLeft();
      if (which === 'second' && isLocked() && left) {
        return { text: `2nd reading in ${(left - (left % 60)) / 60} min ${left % 60} s` };
      }
      const gas = GASES.find((gas) => !Number.isFinite(plainNumber(test()[gas[which]])));
      if (gas) {
        const problem = isTaken(test()[gas[which]]) ? "isn't a number" : 'is missing';
        return issueAt(gas[which], `${photo}: ${gas.label} ${problem}`);
      }
      if (!test()[photoKey]) return photoNeeded(photo);
    }
    return photos.missing();
  });
  const complete = computed(() => (missing() ? undefined : asMeasured(test())));

  const enter = (changed: AgtSegment) =>
    entered.update((entered) => ({
      ...entered,
      since: entered.since ?? clock.mark(),
      test: { ...entered.test, ...changed },
    }));

  /** The wait begins when the camera opens for the first reading. Another photo of it doesn't prolong it. */
  const begin = async () => {
    if (!entered().isNew || entered().waitsSince !== undefined) return;
    const waitsSince = await clock.now();
    entered.update((entered) => ({ waitsSince, since: clock.mark(), ...entered }));
  };

  const count = async () => {
    const { waitsSince } = entered();
    if (waitsSince === undefined || !isLocked()) return;
    const waited = (await clock.now()) - waitsSince;
    // The clock restarts with the phone. Then the wait restarts, too.
    if (waited < 0) entered.update((entered) => ({ ...entered, waitsSince: waitsSince + waited }));
    else secondsLeft.set(Math.max(0, INTERVAL - Math.floor(waited / 1000)));
  };

  const areOld = async () => {
    const { test, since, isNew } = entered();
    if (!isNew && expiredReading(test)) return true;
    // A correction may keep recorded readings until they expire. Only new ones are too old after an hour.
    const recorded = sent();
    const taken = READINGS.flatMap(({ timeKey }) =>
      test[timeKey] === recorded?.[timeKey] ? [] : (test[timeKey] ?? []),
    );
    return areOldReadings(clock, isNew && since ? [since, ...taken] : taken);
  };

  /** Updates the countdown, which also runs while the page is closed, and clears readings that are too old. */
  const refresh = async () => {
    if (isViewed) return;
    const before = entered();
    const isOver = (await areOld()) && !isUnconfirmed();
    // The entries have changed in the meantime: the next run checks them.
    if (entered() !== before) return;
    // Waits for a photo that is being taken, which would otherwise arrive without its readings.
    if (!photos.busy() && isOver) {
      entered.update(({ test, copied }) => ({ test: withoutReadings(test), copied, isNew: true }));
      secondsLeft.set(undefined);
      void toasts.warning(
        'The gas readings were over an hour old and have been cleared. Take them again.',
        5000,
      );
    } else await count();
  };

  /** The first change in a correction clears the recorded rest of that reading. Only the new value stays. */
  const change = ({ which, photoKey }: NamedReading, changed: Gas) => {
    const { test, isNew, isChanged } = entered();
    if (isNew || isChanged) return;
    entered.update((entered) => ({ ...entered, isChanged: true }));
    if (!takenAgain.includes(which)) return;
    const others = GASES.filter((gas) => gas !== changed).map((gas) => [gas[which], '']);
    // The permit may have reloaded since, with a newly signed address.
    const isSentPhoto = isEquivalent({ url: test[photoKey] }, { url: sent()?.[photoKey] });
    enter({ ...Object.fromEntries(others), ...(isSentPhoto && { [photoKey]: undefined }) });
    void toasts.warning(
      `The rest of the ${which === 'first' ? '1st' : '2nd'} reading was cleared. Take the whole reading again.`,
      5000,
    );
  };

  const timer = setInterval(() => void refresh(), 1000);
  inject(DestroyRef).onDestroy(() => clearInterval(timer));
  // Runs at once, and again after each photo.
  effect(() => {
    if (!photos.busy()) untracked(() => void refresh());
  });

  return { test, secondsLeft, isLocked, missing, complete, enter, areOld, begin, change };
}
