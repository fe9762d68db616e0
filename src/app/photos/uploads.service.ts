import { Injectable, inject } from '@angular/core';
import { ApiHttpService, type CallOptions } from '../core/api/api-http.service';
import { UserError } from '../core/api/failure';
import type { PictureSize } from '../core/device/camera.service';
import { FilesService } from '../core/device/files.service';
import type { UploadResult } from './photo';

/** A photo's name, size and purpose. */
export interface PhotoFiling {
  /** The photo's name on screen. */
  label: string;
  size: PictureSize;
  /**
   * The server stores evidence about people and high-risk work, documents, and evidence in checklists differently from other
   * photos.
   */
  filedAs: 'photo' | 'evidence' | 'document' | 'checklist';
  /** What the server should recognise on it: an object's name, several names with commas between, or the name of a group. */
  objects?: string;
}

/** A form's parts in the order in which they are sent. */
export type FormParts = Record<string, string | File>;

const MAX_BYTES = 1024 * 1024;
const TIME_LIMIT = 15_000;
/** On a slow connection, a photo takes minutes. */
const PHOTO_TIME_LIMIT = 5 * 60_000;

/** The server expects this header in addition to the form's real content type. */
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

/** Sends photos and documents from the phone. A failed call throws a message for the user. */
@Injectable({ providedIn: 'root' })
export class UploadsService {
  private readonly api = inject(ApiHttpService);
  private readonly files = inject(FilesService);

  /** Stores a photo or document on the server. Returns its URL, and what was recognised on it. */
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
    this.api.trackSent(stored.url);
    return stored;
  }

  /** Sends a form that contains a file. */
  send<T>(endpoint: string, parts: FormParts, options: CallOptions = { timeLimit: TIME_LIMIT }): Promise<T> {
    const form = new FormData();
    for (const [name, part] of Object.entries(parts)) form.append(name, part);
    return this.api.post<T>(form, endpoint, options);
  }

  /** Returns a local file as a part of a form. Without a `name`, it gets a general one with the right extension. */
  async open(path: string, name?: string): Promise<File> {
    if (path.includes('#')) throw new UserError('Files with name containing `#` cannot be uploaded');
    const content = await this.files.read(path);
    if (content.size > MAX_BYTES) throw new UserError('File exceeds 1 MB');
    // A file from a browser's camera or file picker has no name, but a type.
    const extension =
      /\.(\w+)$/.exec(path.split('?')[0])?.[1].toLowerCase() ?? content.type.replace(/.*\//, '');
    return new File([content], name ?? `name.${extension}`, { type: MEDIA_TYPES[extension] });
  }
}
