import { Component, DestroyRef, type OnInit, computed, inject, input, model, signal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { isExpired } from '../core/dates';
import { SteadyClockService } from '../core/device/steady-clock.service';
import { ToastsService } from '../core/ui/toasts.service';
import { type UploadResult, photoOf } from '../photos/photo';
import { PhotoSlotComponent } from '../photos/photo-slot.component';
import { PhotosService } from '../photos/photos.service';
import { GASES, type Gas, measured, readingWarning, withoutReadings } from './gas';
import type { AgtSegment } from './record';

/** So many seconds after the first reading the second one may be taken. */
const INTERVAL = 270;
const HOUR = 3_600_000;

const READINGS = [
  { which: 'first', heading: '1st Reading', photo: '1st Gas Reading' },
  { which: 'second', heading: '2nd Reading - 5 minutes interval', photo: '2nd Gas Reading' },
] as const;
type Which = (typeof READINGS)[number]['which'];

/** A gas test as far as it is filled in. */
export interface GasTest {
  test: AgtSegment;
  /** When the first reading began, by the clock that nobody can set. */
  waitsSince?: number;
  /** Of a correction: something of it was changed already. */
  isChanged?: boolean;
}

/**
 * Both readings of a gas test, with their photos, as they are entered. `complete` is the test once nothing is missing.
 * For the correction of a test that was `sent` before nobody has to wait.
 */
@Component({
  selector: 'app-gas-readings',
  imports: [IonIcon, PhotoSlotComponent],
  templateUrl: './gas-readings.component.html',
  styleUrl: './gas-readings.component.css',
})
export class GasReadingsComponent implements OnInit {
  private readonly photos = inject(PhotosService);
  private readonly clock = inject(SteadyClockService);
  private readonly toasts = inject(ToastsService);

  readonly entered = model.required<GasTest>();
  readonly sent = input<AgtSegment>();

  protected readonly gases = GASES;
  protected readonly readings = READINGS;
  protected readonly readingWarning = readingWarning;
  protected readonly test = computed(() => this.entered().test);
  protected readonly evidence = computed(() => ({
    first: photoOf(this.test().first_reading_image_url),
    second: photoOf(this.test().second_reading_image_url),
  }));
  protected readonly isExpired = computed(() => isExpired(this.test().PGD_calibration_expiry_date));

  /** What comes next, in a few words: it may be out of sight. Empty when nothing is missing. */
  readonly missing = computed(() => {
    if (this.photos.busy()) return 'A photo is still on its way';
    for (const { which, photo } of READINGS) {
      const gas = GASES.find((gas) => !Number.isFinite(measured(this.test()[gas[which]])));
      if (gas) return `${photo}: ${gas.label} needs a plain number`;
      if (!this.evidence()[which]) return `Photo needed: ${photo}`;
    }
    return '';
  });
  readonly complete = computed<AgtSegment | undefined>(() => {
    if (this.missing()) return undefined;
    const keys = GASES.flatMap((gas) => [gas.first, gas.second]);
    return { ...this.test(), ...Object.fromEntries(keys.map((key) => [key, measured(this.test()[key])])) };
  });

  /** Nothing before the first photo. */
  readonly secondsLeft = signal<number | undefined>(undefined);
  readonly isLocked = computed(() => !this.sent() && this.secondsLeft() !== 0);

  constructor() {
    const timer = setInterval(() => this.count(), 1000);
    inject(DestroyRef).onDestroy(() => clearInterval(timer));
  }

  /** Where the phone had dropped the page, or somebody else had it meanwhile, the countdown has gone on. */
  async ngOnInit(): Promise<void> {
    const { waitsSince } = this.entered();
    if (waitsSince === undefined) return;
    // After an hour the air in a confined space is another.
    if ((await this.clock.now()) - waitsSince > HOUR) {
      this.entered.update(({ test }) => ({ test: withoutReadings(test) }));
      void this.toasts.warning('The readings were more than an hour old. Please take them again', 5000);
    } else await this.count();
  }

  protected enter(changed: AgtSegment): void {
    this.entered.update((entered) => ({ ...entered, test: { ...entered.test, ...changed } }));
  }

  protected read(key: Gas[Which], value: string): void {
    this.enter({ [key]: value });
  }

  protected keepPhoto(which: Which, photo: UploadResult | undefined): void {
    this.enter({ [`${which}_reading_image_url`]: photo?.url, [`${which}_reading_datetime`]: Date.now() });
  }

  /** The wait begins when the camera opens for the first reading. Another photo of it doesn't prolong it. */
  protected async startCountdown(): Promise<void> {
    if (this.entered().waitsSince !== undefined) return;
    const waitsSince = await this.clock.now();
    this.entered.update((entered) => ({ waitsSince, ...entered }));
  }

  private async count(): Promise<void> {
    const { waitsSince } = this.entered();
    if (waitsSince === undefined || !this.isLocked()) return;
    const waited = (await this.clock.now()) - waitsSince;
    // A phone that was switched off meanwhile counts from zero again: so does the wait.
    if (waited < 0) this.entered.update((entered) => ({ ...entered, waitsSince: waitsSince + waited }));
    else this.secondsLeft.set(Math.max(0, INTERVAL - Math.floor(waited / 1000)));
  }

  /**
   * Whoever begins a correction with the second reading takes all of it anew: what was sent of it goes, what he has
   * entered himself stays.
   */
  protected change(which: Which, changed: Gas): void {
    const { test, isChanged } = this.entered();
    const sent = this.sent();
    if (!sent || isChanged) return;
    this.entered.update((entered) => ({ ...entered, isChanged: true }));
    if (which === 'first') return;
    const others = GASES.filter((gas) => gas !== changed).map((gas) => [gas.second, '']);
    const isSentPhoto = test.second_reading_image_url === sent.second_reading_image_url;
    this.enter({
      ...Object.fromEntries(others),
      ...(isSentPhoto && { second_reading_image_url: undefined }),
    });
    void this.toasts.warning('Please take the whole 2nd reading again', 5000);
  }
}
