import { Component, computed, inject, input, linkedSignal, signal } from '@angular/core';
import { Router } from '@angular/router';
import { IonIcon } from '@ionic/angular/ion-icon';
import { action } from '../../core/ui/action';
import { DialogsService } from '../../core/ui/dialogs.service';
import { load } from '../../core/ui/load';
import { RetryComponent } from '../../core/ui/retry.component';
import { ScreenComponent } from '../../core/ui/screen.component';
import { ProfileComponent } from '../../people/profile.component';
import { CopySwitchComponent } from '../../permits/copy-switch.component';
import { PermitContextService } from '../../permits/permit-context.service';
import {
  type PermitRecord,
  type SpSegment,
  type StandByEvidence,
  partsOf,
} from '../../permits/permit-record';
import { PermitsService } from '../../permits/permits.service';
import { SsklComponent } from '../../permits/sskl.component';
import {
  STAND_BY_PHOTOS,
  TOOLS,
  TRAFFIC_CONTROL,
  photoMembers,
  photosIn,
  withCone,
} from '../../permits/stand-by-photos';
import { RajahService, type TrafficControlSign } from '../../permits/traffic-signs.service';
import { keepUnsent, unsentWork } from '../../permits/unsent-work';
import { EvidenceComponent } from '../../photos/evidence.component';
import type { UploadResult } from '../../photos/photo';
import { PhotoSlotComponent } from '../../photos/photo-slot.component';
import { PhotosService } from '../../photos/photos.service';

/** The stand-by person's part of a permit. What he sent before is there to be corrected. */
@Component({
  selector: 'app-sp-record',
  imports: [
    CopySwitchComponent,
    EvidenceComponent,
    IonIcon,
    PhotoSlotComponent,
    ProfileComponent,
    RetryComponent,
    ScreenComponent,
    SsklComponent,
  ],
  templateUrl: './sp-record.page.html',
})
export class SpRecordPage {
  private readonly dialogs = inject(DialogsService);
  private readonly permits = inject(PermitsService);
  private readonly rajahs = inject(RajahService);
  private readonly router = inject(Router);
  protected readonly uploads = inject(PhotosService);
  private readonly permit = inject(PermitContextService).selectedActivePermit()!;
  private readonly begun =
    unsentWork(this.permit._id)?.form_segment_sp ?? partsOf(this.permit).form_segment_sp;
  /** Set when a record is corrected that was sent before. */
  readonly isUpdateView = input<string>();

  protected readonly tools = TOOLS;
  protected readonly trafficControl = TRAFFIC_CONTROL;
  protected readonly withCone = withCone;

  protected readonly ssklApproveDate = signal(this.begun?.SSKL_approve_date);
  protected readonly photos = signal(photosIn(this.begun, STAND_BY_PHOTOS));
  /** The sign's id, or its name where the permit was captured offline. */
  protected readonly rajah = signal(this.begun?.input_rajah);
  protected readonly verifiedTraffic = linkedSignal(() => !!this.isUpdateView());
  protected readonly trafficOpened = linkedSignal(
    () => !this.isUpdateView() && !!this.begun?.traffic_control_back_image_url?.length,
  );
  protected readonly rescueCommsEquipment = signal(false);
  protected readonly isComplete = computed(
    () =>
      !!this.ssklApproveDate() &&
      STAND_BY_PHOTOS.every(({ key }) => this.photos()[key]?.length) &&
      !!this.rajah() &&
      this.verifiedTraffic() &&
      this.rescueCommsEquipment(),
  );

  protected readonly signs = load(
    () => true,
    () => this.rajahs.getRajah(),
  );
  protected readonly sign = computed<Partial<TrafficControlSign> | undefined>(() => {
    const [chosen, signs] = [this.rajah(), this.signs.value()];
    return chosen && signs ? (signs.find(({ _id }) => _id === chosen) ?? { name: chosen }) : undefined;
  });

  /** They are deleted once no record can name them. */
  protected readonly replaced: UploadResult[] = [];

  protected keep(family: StandByEvidence, photos: UploadResult[]): void {
    this.photos.update((all) => ({ ...all, [family]: photos }));
    // The end is photographed last: then the layout can be confirmed.
    if (family === 'traffic_control_back') this.trafficOpened.set(true);
  }

  protected agreeTraffic(): void {
    this.verifiedTraffic.set(true);
    this.trafficOpened.set(false);
  }

  protected async selectRajah(): Promise<void> {
    const signs = this.signs.value()!.toSorted((a, b) => a.name.localeCompare(b.name));
    const sign = await this.dialogs.choose('Select Items', signs, ({ name, remark, image_url }) => ({
      title: name,
      note: remark,
      photo: image_url,
    }));
    if (sign) this.rajah.set(sign._id);
  }

  protected readonly copy = (earlier: PermitRecord) => {
    const record = partsOf(earlier).form_segment_sp;
    if (!record) return false;
    this.ssklApproveDate.set(record.SSKL_approve_date);
    this.photos.update((photos) => ({ ...photos, ...photosIn(record, TOOLS) }));
    this.verifiedTraffic.set(true);
    return true;
  };

  protected readonly clear = () => {
    this.ssklApproveDate.set(undefined);
    this.photos.set({});
    this.rajah.set(undefined);
    this.verifiedTraffic.set(false);
  };

  private readonly record = computed<SpSegment>(() => ({
    SSKL_approve_date: this.ssklApproveDate(),
    input_rajah: this.rajah(),
    ...photoMembers(this.photos()),
  }));

  constructor() {
    keepUnsent(this.permit._id, () => ({ form_segment_sp: this.record() }));
  }

  protected readonly submit = action(async () => {
    await this.permits.updateSptWorkType(this.permit._id, this.record());
    this.replaced.forEach((photo) => this.uploads.drop(photo));
    await this.router.navigateByUrl('/tabs/sp-landing', { replaceUrl: true });
  });
}
