import { Injectable, inject } from '@angular/core';
import { SureStoreService } from '../core/device/sure-store.service';
import { TurnsService } from '../core/device/turns.service';
import { titleCase } from '../core/title-case';
import { QuestionsService } from '../core/ui/questions.service';
import type { OfflinePermitRecord } from './offline-permit';
import { type GroupedPhoto, photoName } from './photo-groups';

/** What there may be to learn, by the keys under which the phone keeps it until it is read. */
const NEWS = {
  'offline-lost-photos': {
    header: 'Photos are missing',
    words: 'The phone could not read them any more, and sent their permits without them.',
  },
  'offline-ended-late': {
    header: 'Still open on the server',
    words: 'It had received the permit before you ended it here. Please tell the Permit Issuer.',
  },
};
type Kind = keyof typeof NEWS;

/** What did not go well when permits were sent: the user must learn of it, if need be later. */
@Injectable({ providedIn: 'root' })
export class UploadNewsService {
  private readonly questions = inject(QuestionsService);
  private readonly store = inject(SureStoreService);
  private readonly turns = inject(TurnsService);

  /** Photos that could not be read any more when their permit was sent. */
  lostPhotos(permit: OfflinePermitRecord, photos: GroupedPhoto[]): Promise<void> {
    return this.report('offline-lost-photos', permit, photos.map(photoName).join(', '));
  }

  /** The user ended a permit while the server received it as it was before. */
  endedLate(permit: OfflinePermitRecord): Promise<void> {
    return this.report('offline-ended-late', permit, titleCase(permit.permit_status));
  }

  private async report(
    kind: Kind,
    { permit_forms, permit_type_name }: OfflinePermitRecord,
    what: string,
  ): Promise<void> {
    const permit = permit_forms.permit_form_project_details?.project_title || permit_type_name;
    const latest = `${permit}: ${what}`;
    // Photos that are sent again, because the answer got lost, are missing once.
    await this.change(kind, (known) => [...known.filter((news) => news !== latest), latest]);
    void this.show(kind, [latest]);
  }

  /** After a start: what wasn't read before it. */
  async showAll(): Promise<void> {
    for (const kind of Object.keys(NEWS) as Kind[]) await this.show(kind, await this.read(kind));
  }

  /** Stands until it is read. */
  private async show(kind: Kind, news: string[]): Promise<void> {
    if (!news.length) return;
    const { header, words } = NEWS[kind];
    const message = `${words} ${news.join('. ')}.`;
    if (!(await this.questions.tell({ header, message }))) return;
    await this.change(kind, (known) => known.filter((one) => !news.includes(one)));
  }

  private async change(kind: Kind, change: (known: string[]) => string[]): Promise<void> {
    const write = async () => this.store.set(kind, change(await this.read(kind)));
    await this.turns.take(kind, write).catch(() => undefined);
  }

  private async read(kind: Kind): Promise<string[]> {
    return (await this.store.get<string[]>(kind).catch(() => undefined)) ?? [];
  }
}
