import { Injectable } from '@angular/core';
import { Capacitor } from '@capacitor/core';

/** Reads files that lie on the phone. */
@Injectable({ providedIn: 'root' })
export class FilesService {
  /** An address under which a screen can show the file. */
  viewable(path: string): string {
    return Capacitor.convertFileSrc(path);
  }

  async read(path: string): Promise<Blob> {
    const file = await fetch(this.viewable(path));
    if (!file.ok) throw new Error('The file could not be read');
    return file.blob();
  }
}
