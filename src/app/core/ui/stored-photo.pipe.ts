import { Pipe, type PipeTransform, inject } from '@angular/core';
import { SETTINGS } from '../settings';

/**
 * The address under which a stored photo is shown now. Photos stored before the image host moved still carry
 * the old one; records keep it, and it is sent back as it came.
 */
@Pipe({ name: 'storedPhoto' })
export class StoredPhotoPipe implements PipeTransform {
  private readonly settings = inject(SETTINGS);

  transform(address: string | null | undefined): string | undefined {
    return address?.replace(this.settings.oldDomain, this.settings.domainHost) || undefined;
  }
}
