import { Injectable, inject } from '@angular/core';
import { OfflinePermitService } from '../offline-store/offline-permit.service';
import type { UploadResult } from '../photos/photo';
import { type PhotoOptions, PhotosService } from '../photos/photos.service';
import { WizardService } from './wizard.service';

/**
 * The photos of an offline permit stay on the phone, and are uploaded with it. Those of a read-only permit can only be enlarged.
 */
@Injectable()
export class OfflinePhotosService extends PhotosService {
  private readonly offline = inject(OfflinePermitService);

  override readonly isReadonly = inject(WizardService).isReadonly;
  override readonly underWay = 'Saving...';

  /** All photos have the same size, except letters, which have to be readable. */
  override async take({ size, from = 'camera' }: PhotoOptions): Promise<UploadResult> {
    const kept = size === 'document' ? size : 'square';
    const isNew = from === 'camera';
    return { url: await (isNew ? this.offline.takePicture(kept) : this.offline.choosePicture(kept)) };
  }

  /** Does nothing: a stored permit may still refer to the photo. */
  override async deletePhoto(): Promise<void> {
    return;
  }
}
