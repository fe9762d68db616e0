import {
  Component,
  DestroyRef,
  type OnInit,
  computed,
  inject,
  input,
  linkedSignal,
  output,
  signal,
} from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { isExpired } from '../core/day';
import { ToastsService } from '../core/ui/toasts.service';
import { type UploadResult, photoOf } from '../photos/photo';
import { PhotoSlotComponent } from '../photos/photo-slot.component';
import { PhotosService } from '../photos/photos.service';
import { GASES, type Gas, isOutOfRange, isTaken, measured } from './gas';
import type { AgtSegment, Reading } from './permit-record';

/** So many seconds after the first reading the second one may be taken. */
const INTERVAL = 270;

const READINGS = [
  { which: 'first', heading: '1st Reading', photo: '1st Gas Reading' },
  { which: 'second', heading: '2nd Reading - 5 minutes interval', photo: '2nd Gas Reading' },
] as const;
type Which = (typeof READINGS)[number]['which'];

/**
 * Both readings of a gas test, with their photos. Give it the `test` as far as it is filled in; `filledIn` is the same
 * with what is entered here, and so is `complete`, once nothing is missing. With `correction`, for a test that was sent
 * before, nobody has to wait.
 */
@Component({
  selector: 'app-gas-readings',
  imports: [IonIcon, PhotoSlotComponent],
  templateUrl: './gas-readings.component.html',
  styleUrl: './gas-readings.component.css',
})
export class GasReadingsComponent implements OnInit {
  private readonly camera = inject(PhotosService);
  private readonly screen = inject(DestroyRef);
  private readonly toasts = inject(ToastsService);

  readonly test = input.required<AgtSegment>();
  readonly correction = input(false);
  /** This photo was replaced or removed. */
  readonly dropped = output<UploadResult>();

  protected readonly gases = GASES;
  protected readonly readings = READINGS;
  protected readonly isExpired = computed(() => isExpired(this.test().PGD_calibration_expiry_date));

  /** With the readings as they are typed. */
  protected readonly entered = linkedSignal(() => this.test());
  protected readonly photos = linkedSignal(() => ({
    first: photoOf(this.test().first_reading_image_url),
    second: photoOf(this.test().second_reading_image_url),
  }));

  readonly filledIn = computed<AgtSegment>(() => ({
    ...this.entered(),
    first_reading_image_url: this.photos().first?.url,
    second_reading_image_url: this.photos().second?.url,
  }));
  readonly complete = computed<AgtSegment | undefined>(() => {
    const test = this.filledIn();
    if (!test.first_reading_image_url || !test.second_reading_image_url) return undefined;
    if (this.camera.busy()) return undefined;
    const keys = GASES.flatMap((gas) => [gas.first, gas.second]);
    const measurements = keys.map((key) => [key, measured(test[key])] as const);
    if (!measurements.every(([, value]) => Number.isFinite(value))) return undefined;
    return { ...test, ...Object.fromEntries(measurements) };
  });

  /** Nothing before the first photo. */
  protected readonly secondsLeft = signal<number | undefined>(undefined);
  protected readonly isLocked = computed(() => !this.correction() && this.secondsLeft() !== 0);
  private isChanged = false;

  /** The countdown goes on where the phone had dropped the page meanwhile. */
  ngOnInit(): void {
    const firstReading = this.test().first_reading_datetime;
    if (firstReading) this.startCountdown(firstReading);
  }

  /** A field that was used, if only left empty, has to hold a safe value. */
  protected isUnsafe(gas: Gas, reading: Reading | undefined): boolean {
    return reading !== undefined && (!isTaken(reading) || isOutOfRange(gas, reading));
  }

  protected enter(key: Gas[Which], text: string): void {
    this.entered.update((test) => ({ ...test, [key]: text }));
  }

  protected keepPhoto(which: Which, photo: UploadResult | undefined): void {
    this.photos.update((photos) => ({ ...photos, [which]: photo }));
    this.entered.update((test) => ({ ...test, [`${which}_reading_datetime`]: Date.now() }));
  }

  /** Begins when the camera opens for the first reading. Another photo of it doesn't prolong the wait. */
  protected startCountdown(start = Date.now()): void {
    if (!this.isLocked() || this.secondsLeft()) return;
    const count = () => {
      const left = INTERVAL - Math.floor((Date.now() - start) / 1000);
      this.secondsLeft.set(Math.max(0, left));
      if (left <= 0) clearInterval(timer);
    };
    const timer = setInterval(count, 1000);
    count();
    this.screen.onDestroy(() => clearInterval(timer));
  }

  /**
   * Whoever begins a correction with the second reading takes all of it anew: what was sent of it goes, what he has
   * entered himself stays.
   */
  protected change(which: Which, changed: Gas): void {
    const isTakenAnew = this.correction() && which === 'second' && !this.isChanged;
    this.isChanged = true;
    if (!isTakenAnew) return;
    for (const gas of GASES) if (gas !== changed) this.enter(gas.second, '');
    this.photos.update(({ first, second }) => ({ first, second: second?.stored ? undefined : second }));
    void this.toasts.warning('Please take the whole 2nd reading again', 5000);
  }
}
