import { Component, computed, inject, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { isExpired } from '../core/dates';
import { SteadyClockService } from '../core/device/steady-clock.service';
import { isEquivalent } from '../core/merging';
import { WarningsComponent } from '../core/ui/warnings.component';
import { type UploadResult, isNewPhoto } from '../photos/photo';
import { PhotoSlotComponent } from '../photos/photo-slot.component';
import { GASES, type Gas, readingWarning } from './gas';
import { type GasReadings, type NamedReading, READINGS } from './gas-readings';

/** A reading's photo, with the reading's time and values. */
interface ReadingPhoto extends UploadResult {
  takenAt?: number;
  values?: object;
}

/** Where both readings of a gas test are entered, with their photos. `of` comes from `gasReadings()`. */
@Component({
  selector: 'app-gas-readings',
  imports: [IonIcon, PhotoSlotComponent, WarningsComponent],
  templateUrl: './gas-readings.component.html',
  styleUrl: './gas-readings.component.css',
})
export class GasReadingsComponent {
  private readonly clock = inject(SteadyClockService);
  readonly of = input.required<GasReadings>();

  protected readonly gases = GASES;
  protected readonly readings = READINGS;
  protected readonly readingWarning = readingWarning;
  protected readonly isExpired = computed(() => isExpired(this.of().test().PGD_calibration_expiry_date));

  protected read(key: Gas[NamedReading['which']], value: string): void {
    this.of().enter({ [key]: value });
  }

  protected photoOf(reading: NamedReading): ReadingPhoto | undefined {
    const { [reading.photoKey]: url, [reading.timeKey]: takenAt } = this.of().test();
    return url ? { url, takenAt, values: this.valuesOf(reading) } : undefined;
  }

  private valuesOf({ which }: NamedReading): object {
    return Object.fromEntries(GASES.map((gas) => [gas[which], this.of().test()[gas[which]]]));
  }

  /**
   * A new photo sets the reading's time. One that comes back after a refused retake has its own, but only if it still shows the
   * values that are entered.
   */
  protected keepPhoto(reading: NamedReading, photo?: ReadingPhoto): void {
    const { photoKey, timeKey } = reading;
    if (photo && isNewPhoto(photo)) this.of().enter({ [photoKey]: photo.url, [timeKey]: this.clock.mark() });
    else if (photo && isEquivalent(photo.values, this.valuesOf(reading))) {
      this.of().enter({ [photoKey]: photo.url, [timeKey]: photo.takenAt });
    } else this.of().enter({ [photoKey]: undefined });
  }
}
