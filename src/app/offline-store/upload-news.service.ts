import { Injectable, inject } from '@angular/core';
import { MutexService } from '../core/device/mutex.service';
import { QuestionsService } from '../core/ui/questions.service';
import type { OfflinePermitRecord } from './offline-permit';
import { StoredPermitsService } from './stored-permits.service';
import { UPLOAD_NEWS } from './upload-news';

/** What did not go well when permits were sent: the user must learn of it, if need be later. */
@Injectable({ providedIn: 'root' })
export class UploadNewsService {
  private readonly questions = inject(QuestionsService);
  private readonly stored = inject(StoredPermitsService);
  private readonly turns = inject(MutexService);
  private next?: Promise<void>;

  /** The user ended a permit that the server has as it was before. */
  async endedLate(permit: OfflinePermitRecord): Promise<void> {
    await this.stored.endedLate(permit).finally(() => void this.tell());
  }

  /** One after the other, each until it is read. The permits say it themselves: what isn't read now is told again later. */
  tell(): Promise<void> {
    this.next ??= this.turns.runExclusive('upload-news', async () => {
      await this.stored.photographed;
      this.next = undefined;
      const permits = await this.stored.readAll();
      for (const { member, header, words, of } of UPLOAD_NEWS) {
        const about = permits.filter((permit) => of(permit));
        if (!about.length) continue;
        const message = [words, ...about.map((permit) => `${nameOf(permit)}: ${of(permit)}.`)].join(' ');
        if (!(await this.questions.tell({ header, message }))) continue;
        for (const { _id } of about) await this.stored.note(_id, { [member]: undefined });
      }
    });
    return this.next;
  }
}

function nameOf({ permit_forms, permit_type_name }: OfflinePermitRecord): string {
  return permit_forms.permit_form_project_details?.project_title || permit_type_name;
}
