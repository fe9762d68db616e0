import { Pipe, type PipeTransform, inject } from '@angular/core';
import { FilesService } from '../device/files.service';
import { SETTINGS } from '../settings';

/**
 * Returns the URL that shows a photo. Older records have URLs of the previous image host: those are replaced here only, and
 * sent back unchanged. A photo that isn't uploaded yet is shown from the phone.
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
