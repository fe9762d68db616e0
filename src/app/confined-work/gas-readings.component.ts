import { Component, computed, inject, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { isExpired } from '../core/dates';
import { SteadyClockService } from '../core/device/steady-clock.service';
import { WarningsComponent } from '../core/ui/warnings.component';
import { type UploadResult, isNewPhoto } from '../photos/photo';
import { PhotoSlotComponent } from '../photos/photo-slot.component';
import { GASES, type Gas, readingWarning } from './gas';
import { type GasReadings, type NamedReading, READINGS } from './gas-readings';

/** A reading's photo, with the reading's time. */
interface ReadingPhoto extends UploadResult {
  takenAt?: number;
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

  protected photoOf({ photoKey, timeKey }: NamedReading): ReadingPhoto | undefined {
    const { [photoKey]: url, [timeKey]: takenAt } = this.of().test();
    return url ? { url, takenAt } : undefined;
  }

  /** A new photo sets the reading's time. One that comes back after a refused retake has its own. */
  protected keepPhoto({ photoKey, timeKey }: NamedReading, photo?: ReadingPhoto): void {
    if (!photo) return this.of().enter({ [photoKey]: undefined });
    const takenAt = isNewPhoto(photo) ? this.clock.mark() : photo.takenAt;
    this.of().enter({ [photoKey]: photo.url, [timeKey]: takenAt });
  }
}
