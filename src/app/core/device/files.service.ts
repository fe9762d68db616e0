import { Injectable, inject } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import { FilePicker } from '@capawesome/capacitor-file-picker';
import { UnreadableFile } from '../api/failure';
import { CacheFolderService } from './cache-folder.service';
import { CameraClosed } from './camera.service';
import { DataFolderService } from './data-folder.service';
import { InterruptionService } from './interruption.service';

/** Reads files on the phone. */
@Injectable({ providedIn: 'root' })
export class FilesService {
  private readonly cache = inject(CacheFolderService);
  private readonly folder = inject(DataFolderService);
  private readonly interruption = inject(InterruptionService);

  /** Returns an address under which a screen can show the file. */
  viewable(path: string): string {
    return Capacitor.convertFileSrc(this.folder.locate(path));
  }

  async read(path: string): Promise<Blob> {
    const load = async () => {
      const file = await fetch(this.viewable(path));
      return file.ok ? file.blob() : undefined;
    };
    const content = await load().catch(() => undefined);
    if (!content?.size) throw new UnreadableFile();
    return content;
  }

  /** Lets the user choose a document, and returns its local address. */
  async choose(): Promise<string> {
    await this.cache.prepare();
    const pick = () => FilePicker.pickFiles({ limit: 1 });
    const { files } = await this.interruption.during(pick).catch((thrown: Error) => {
      throw thrown.message === 'pickFiles canceled.' ? new CameraClosed() : thrown;
    });
    const [{ path, webPath, name, mimeType }] = files;
    // On Android, the file belongs to another app, and its address has no extension. Some apps don't report its type, either.
    // An extension begins with a letter: a name may also end with a date.
    const extension = /\.([a-z]\w*)$/i.exec(name)?.[1];
    const type = extension ? `application/${extension}` : mimeType;
    try {
      return URL.createObjectURL(new Blob([await this.read(path ?? webPath!)], { type }));
    } finally {
      await this.cache.removeCopy(path);
    }
  }
}
