import { Component, computed, inject, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { isExpired } from '../core/dates';
import { SteadyClockService } from '../core/device/steady-clock.service';
import { WarningsComponent } from '../core/ui/warnings.component';
import { type UploadResult, photoOf } from '../photos/photo';
import { PhotoSlotComponent } from '../photos/photo-slot.component';
import { GASES, type Gas, readingWarning } from './gas';
import { type GasReadings, type NamedReading, READINGS } from './gas-readings';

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
  protected readonly photoOf = photoOf;
  protected readonly isExpired = computed(() => isExpired(this.of().test().PGD_calibration_expiry_date));

  protected read(key: Gas[NamedReading['which']], value: string): void {
    this.of().enter({ [key]: value });
  }

  protected keepPhoto({ photoKey, timeKey }: NamedReading, photo?: UploadResult): void {
    this.of().enter({ [photoKey]: photo?.url, [timeKey]: this.clock.mark() });
  }
}
