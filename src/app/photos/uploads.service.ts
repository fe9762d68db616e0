import { Injectable, inject } from '@angular/core';
import { ApiHttpService, type CallOptions } from '../core/api/api-http.service';
import { UserError } from '../core/api/failure';
import type { PictureSize } from '../core/device/camera.service';
import { FilesService } from '../core/device/files.service';
import type { UploadResult } from './photo';

/** What a photo is, for its user and for the server. */
export interface PhotoFiling {
  /** What the user calls it. */
  label: string;
  size: PictureSize;
  /**
   * The server files evidence about people and high-risk work, documents, and what proves a checklist, in another way
   * than other photos.
   */
  filedAs: 'photo' | 'evidence' | 'document' | 'checklist';
  /** What the server is to recognise on it: an object's name, several with commas between, or the name of a group. */
  objects?: string;
}

/** A form's parts in the order in which they are sent. */
export type FormParts = Record<string, string | File>;

const MOST_BYTES = 1024 * 1024;
const TIME_LIMIT = 15_000;
/** On a thin line, a photo takes minutes. */
const PHOTO_TIME_LIMIT = 5 * 60_000;

/** The server expects this header beside the form's real content type. */
export const HIGH_RISK_HEADERS = {
  enctype: 'multipart/form-data; boundary=----WebKitFormBoundaryuL67FWkv1CA',
};

const MEDIA_TYPES: Record<string, string> = {
  jpg: 'image/jpg',
  jpeg: 'image/jpeg',
  png: 'image/png',
  heic: 'image/heic',
  pdf: 'application/pdf',
};

/** Sends photos and documents that lie on the phone. Each call throws what the user has to be told. */
@Injectable({ providedIn: 'root' })
export class UploadsService {
  private readonly api = inject(ApiHttpService);
  private readonly files = inject(FilesService);

  /** Stores a photo or document on the server; gives its URL, and what was recognised on it. */
  storePhoto(myFile: File, { filedAs, objects }: PhotoFiling): Promise<UploadResult> {
    const endpoint = objects ? 'attachment/permit' : 'attachment';
    // A late response counts, even after the user has signed out.
    const options = { timeLimit: PHOTO_TIME_LIMIT, outlivesSession: true };
    if (filedAs !== 'evidence') {
      const type = filedAs === 'photo' && !objects ? 'permit' : 'PERMIT';
      return this.store(endpoint, { myFile, type, ...(objects && { objects }) }, options);
    }
    const parts: FormParts = objects
      ? { modelname: '_model_', type: 'PERMIT', objects, myFile }
      : { type: 'appoint', myFile };
    return this.store(endpoint, parts, { ...options, headers: HIGH_RISK_HEADERS });
  }

  private async store(endpoint: string, parts: FormParts, options: CallOptions): Promise<UploadResult> {
    const stored = await this.send<UploadResult | null>(endpoint, parts, options);
    if (!stored?.url) throw new UserError('Error - Photo failed to upload');
    this.api.watch(stored.url);
    return stored;
  }

  /** The one way in which a form with a file goes to the server. */
  send<T>(endpoint: string, parts: FormParts, options: CallOptions = { timeLimit: TIME_LIMIT }): Promise<T> {
    const form = new FormData();
    for (const [name, part] of Object.entries(parts)) form.append(name, part);
    return this.api.post<T>(form, endpoint, options);
  }

  /** A local file as a part of a form. Without a `name` only its extension tells what it is. */
  async open(path: string, name?: string): Promise<File> {
    if (path.includes('#')) throw new UserError('Files with name containing `#` cannot be uploaded');
    const content = await this.files.read(path);
    if (content.size > MOST_BYTES) throw new UserError('File exceeds 1 MB');
    // What a browser's camera or picker gives has no name, but knows its type.
    const extension =
      /\.(\w+)$/.exec(path.split('?')[0])?.[1].toLowerCase() ?? content.type.replace(/.*\//, '');
    return new File([content], name ?? `name.${extension}`, { type: MEDIA_TYPES[extension] });
  }
}
