import { Injectable, inject } from '@angular/core';
import { OfflinePermitService } from '../offline-store/offline-permit.service';
import type { UploadResult } from '../photos/photo';
import { type PhotoWish, PhotosService } from '../photos/photos.service';
import { WalkService } from './walk.service';

/**
 * The photos of a capture stay on the phone, and are sent with the permit. Those of a permit that is looked at can only be
 * enlarged.
 */
@Injectable()
export class WalkPhotosService extends PhotosService {
  private readonly offline = inject(OfflinePermitService);

  override readonly isReadonly = inject(WalkService).isReadonly;
  override readonly underWay = 'Saving...';

  /** They have one size, whatever they show. Only letters are larger: they have to be read. */
  override async take({ size, from = 'camera' }: PhotoWish): Promise<UploadResult> {
    const kept = size === 'document' ? size : 'square';
    const isNew = from === 'camera';
    return { url: await (isNew ? this.offline.takePicture(kept) : this.offline.choosePicture(kept)) };
  }

  /** The earlier photo stays on the phone: a permit that was stored already may name it. */
  override async deletePhoto(): Promise<void> {
    return;
  }
}
