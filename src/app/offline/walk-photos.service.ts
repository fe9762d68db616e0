import { Injectable, inject } from '@angular/core';
import { OfflinePhotosService } from '../offline-store/offline-photos.service';
import { WalkService } from './walk.service';

/** The photos of a capture stay on the phone. Those of a permit that is looked at can only be enlarged. */
@Injectable()
export class WalkPhotosService extends OfflinePhotosService {
  override readonly isReadonly = inject(WalkService).isReadonly;
}
