import { Injectable, inject } from '@angular/core';
import { RecordsService } from '../core/device/records.service';
import { TurnsService } from '../core/device/turns.service';
import { QuestionsService } from '../core/ui/questions.service';
import type { OfflinePermitRecord } from './offline-permit';
import { type GroupedPhoto, photoName } from './photo-groups';

const LOST = 'offline-lost-photos';

/** Photos that the phone could not read any more when their permit was sent: the user must learn of each, if need be later. */
@Injectable({ providedIn: 'root' })
export class LostPhotosService {
  private readonly questions = inject(QuestionsService);
  private readonly store = inject(RecordsService);
  private readonly turns = inject(TurnsService);

  async report(
    { permit_forms, permit_type_name }: OfflinePermitRecord,
    photos: GroupedPhoto[],
  ): Promise<void> {
    const permit = permit_forms.permit_form_project_details?.project_title || permit_type_name;
    const lost = `${permit}: ${photos.map(photoName).join(', ')}`;
    // Photos that are sent again, because the answer got lost, are missing once.
    await this.change((known) => [...known.filter((photos) => photos !== lost), lost]);
    void this.show([lost]);
  }

  /** Stands until it is read; what wasn't is shown again after the next start. */
  async show(lost?: string[]): Promise<void> {
    const photos = lost ?? (await this.read());
    if (!photos.length) return;
    const header = 'Photos are missing';
    const message = `The phone could not read them any more, and sent their permits without them. ${photos.join('. ')}.`;
    if (!(await this.questions.choose({ header, message }, ['OK']))) return;
    await this.change((known) => known.filter((photo) => !photos.includes(photo)));
  }

  private async change(change: (known: string[]) => string[]): Promise<void> {
    const write = async () => this.store.set(LOST, change(await this.read()));
    await this.turns.take(LOST, write).catch(() => undefined);
  }

  private async read(): Promise<string[]> {
    return (await this.store.get<string[]>(LOST).catch(() => undefined)) ?? [];
  }
}
