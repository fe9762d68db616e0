import { Injectable, inject } from '@angular/core';
import { MutexService } from '../core/device/mutex.service';
import { QuestionsService } from '../core/ui/questions.service';
import type { OfflinePermitRecord } from './offline-permit';
import { StoredPermitsService } from './stored-permits.service';
import { UPLOAD_NOTICES } from './upload-notices';

/** Tells the user about problems with uploaded permits, if necessary after a restart. */
@Injectable({ providedIn: 'root' })
export class UploadNoticesService {
  private readonly questions = inject(QuestionsService);
  private readonly stored = inject(StoredPermitsService);
  private readonly mutex = inject(MutexService);
  private next?: Promise<void>;

  /** The user ended a permit that is open on the server. */
  async endedLate(permit: OfflinePermitRecord): Promise<void> {
    await this.stored.endedLate(permit).finally(() => void this.show());
  }

  /** Shows all notices, one after the other. One that the user hasn't read is shown again later. */
  show(): Promise<void> {
    this.next ??= this.mutex.runExclusive('upload-news', async () => {
      await this.stored.endPhoto;
      this.next = undefined;
      const permits = await this.stored.readAll();
      for (const { member, header, text, detailOf } of UPLOAD_NOTICES) {
        const affected = permits.filter((permit) => detailOf(permit));
        if (!affected.length) continue;
        const message = [text, ...affected.map((permit) => `${nameOf(permit)}: ${detailOf(permit)}.`)].join(
          ' ',
        );
        if (!(await this.questions.tell({ header, message }))) continue;
        for (const { _id } of affected) await this.stored.updateUpload(_id, { [member]: undefined });
      }
    });
    return this.next;
  }
}

function nameOf({ permit_forms, permit_type_name }: OfflinePermitRecord): string {
  return permit_forms.permit_form_project_details?.project_title || permit_type_name;
}
