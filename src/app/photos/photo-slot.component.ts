import {
  Component,
  DestroyRef,
  booleanAttribute,
  computed,
  effect,
  inject,
  input,
  linkedSignal,
  model,
  output,
  signal,
  untracked,
} from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { failureText } from '../core/api/failure';
import { CameraClosed, type PictureSize } from '../core/device/camera.service';
import { action } from '../core/ui/action';
import { DialogsService } from '../core/ui/dialogs.service';
import { EvidenceSourceComponent } from './evidence-source.component';
import { PendingPhotosService } from './pending-photos.service';
import type { ObjectDetection, UploadResult } from './photo';
import { PhotoSquaresComponent } from './photo-squares.component';
import { type PhotoWish, PhotosService } from './photos.service';
import { bestOf } from './recognition';
import { RecognitionComponent } from './recognition.component';
import { UploadStateComponent } from './upload-state.component';

/** Several photos of one and the same thing are judged together, by the best. */
const GRADED = {
  all: (found: ObjectDetection[]) => found,
  none: () => [],
  first: (found: ObjectDetection[]) => found.slice(0, 1),
  last: (found: ObjectDetection[]) => found.slice(-1),
  best: bestOf,
};

/**
 * Evidence: its name and state, and the photo or the camera that takes it. Give it `[(photo)]`, or `[(photos)]` (a
 * list from the start) with the `most` there may be. What is put inside stands in place of the name. What it holds must be
 * in a draft. Submitting has to wait while `PhotosService.missing()`; a `<fieldset disabled>` locks it.
 * A document is photographed, or chosen from the phone's pictures.
 */
@Component({
  selector: 'app-photo-slot',
  imports: [IonIcon, PhotoSquaresComponent, RecognitionComponent, UploadStateComponent],
  templateUrl: './photo-slot.component.html',
  styleUrl: './photo-slot.component.css',
  host: { '[class.more]': '!!more()' },
})
export class PhotoSlotComponent {
  private readonly dialogs = inject(DialogsService);
  private readonly pending = inject(PendingPhotosService);
  private readonly screen = inject(DestroyRef);
  protected readonly service = inject(PhotosService);

  readonly label = input.required<string>();
  readonly photo = model<UploadResult>();
  readonly photos = model<UploadResult[]>();
  readonly most = input(Infinity);
  readonly optional = input(false, { transform: booleanAttribute });
  readonly size = input<PictureSize>('square');
  readonly filedAs = input<PhotoWish['filedAs']>('photo');
  /** What the server is to recognise on the photo, and of what it finds there, whose grade tells the user anything. */
  readonly objects = input<string>();
  readonly graded = input<keyof typeof GRADED>('all');
  /** What should be on it, where the server gives no name. */
  readonly objectName = input('');
  /** What the camera's button says, where the photos only add to another one that has the name and state. */
  readonly more = input('');
  /** The camera's button asks first where the photo, or a document, comes from. */
  readonly fromAnywhere = input(false, { transform: booleanAttribute });

  /** The camera is about to open. */
  readonly taking = output();

  protected readonly isDocument = computed(() => this.filedAs() === 'document');
  protected readonly several = computed(() => !!this.photos() && this.most() > 1);
  private readonly content = computed(() => this.photos() ?? [this.photo()].filter((photo) => !!photo));
  /** What is shown: a new photo once it is uploaded, or that takes longer. */
  protected readonly held = linkedSignal<{ content: UploadResult[]; isTaking: boolean }, UploadResult[]>({
    source: () => ({ content: this.content(), isTaking: this.take.busy() }),
    computation: ({ content, isTaking }, before) => (isTaking && before ? before.value : content),
  });
  protected readonly addresses = computed(() => this.held().map(({ url }) => url));
  protected readonly room = computed(() => this.held().length < (this.several() ? this.most() : 1));
  protected readonly found = computed(() =>
    GRADED[this.graded()](this.held().flatMap((photo) => photo.objDetection ?? [])),
  );

  /** Why the latest photo isn't here. */
  protected readonly refusal = signal('');

  readonly take = action(
    async (old?: UploadResult, from?: PhotoWish['from']) => {
      this.refusal.set('');
      this.taking.emit();
      const source = this.fromAnywhere() ? await this.chooseSource() : from;
      const photo = await this.service.take({
        label: this.label(),
        size: this.size(),
        filedAs: this.filedAs(),
        objects: this.objects(),
        from: source,
      });
      if (this.screen.destroyed) return;
      this.change(old, photo);
      if (old) void this.pending.replace(old, photo);
      await this.pending.settle();
    },
    { overlay: false, failed: (thrown) => this.refusal.set(failureText(thrown)) },
  );

  constructor() {
    this.service.watch(this.take.busy);
    // A photo that can't be uploaded makes room for another one, or for the one before.
    effect(() => {
      const [{ address, refusal } = {}] = this.pending.pendingIn(this.content());
      if (refusal) untracked(() => this.drop(address!, refusal));
    });
  }

  protected async show(photo: UploadResult): Promise<void> {
    const changes = this.isDocument() ? ['Remove'] : ['Retake', 'Remove'];
    const choices = this.service.isReadonly() ? [] : changes;
    if (this.pending.pendingIn(photo).length) this.pending.retry();
    const choice = await this.dialogs.popupImage(photo.url, this.label(), choices);
    if (choice === 'Retake') await this.take(photo);
    if (choice !== 'Remove') return;
    this.change(photo);
    void this.service.deletePhoto(photo.url);
  }

  private drop(url: string, refusal: string): void {
    this.refusal.set(refusal);
    this.change({ url }, this.pending.replacedBy(url));
    void this.pending.delete(url);
  }

  private async chooseSource(): Promise<PhotoWish['from']> {
    const source: PhotoWish['from'] = await this.dialogs.open(EvidenceSourceComponent, {}, 'small-dialog');
    if (!source) throw new CameraClosed();
    return source;
  }

  /** Replaces, adds or removes a photo. The old one may have been uploaded meanwhile. */
  private change(old?: UploadResult, photo?: UploadResult): void {
    const content = this.content();
    const place = content.findIndex(({ url }) => old && url === this.pending.latest(old).url);
    const photos = content.toSpliced(place < 0 ? content.length : place, 1, ...(photo ? [photo] : []));
    if (this.photos()) this.photos.set(photos);
    else this.photo.set(photos.at(-1));
  }
}
