import { Injectable, inject } from '@angular/core';
import type { UploadResult } from '../photos/photo';
import { type PhotoWish, PhotosService } from '../photos/photos.service';
import { OfflinePermitService } from './offline-permit.service';

/**
 * For screens that work without a connection: the photos of their slots stay on the phone, and are sent with the permit.
 *
 *     providers: [{ provide: PhotosService, useClass: OfflinePhotosService }]
 */
@Injectable()
export class OfflinePhotosService extends PhotosService {
  private readonly offline = inject(OfflinePermitService);

  override readonly underWay = 'Saving...';

  override async take({ size, from = 'camera' }: PhotoWish): Promise<UploadResult> {
    const isNew = from === 'camera';
    return { url: await (isNew ? this.offline.takePicture(size) : this.offline.choosePicture(size)) };
  }

  /** The earlier photo stays on the phone: a permit that was stored already may name it. */
  override replace(): void {
    return;
  }
}
