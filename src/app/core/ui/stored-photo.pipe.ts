import { Pipe, type PipeTransform, inject } from '@angular/core';
import { FilesService } from '../device/files.service';
import { SETTINGS } from '../settings';

/**
 * The address under which a stored photo is shown now. Photos stored before the image host moved still carry
 * the old one; records keep it, and it is sent back as it came. A photo that waits on the phone is shown from there.
 */
@Pipe({ name: 'storedPhoto' })
export class StoredPhotoPipe implements PipeTransform {
  private readonly files = inject(FilesService);
  private readonly settings = inject(SETTINGS);

  transform(address: string | null | undefined): string | undefined {
    if (!address) return undefined;
    return this.files.viewable(address.replace(this.settings.oldDomain, this.settings.domainHost));
  }
}
