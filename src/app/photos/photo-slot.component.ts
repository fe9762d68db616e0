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
import type { PictureSize } from '../core/device/camera.service';
import { isEquivalent } from '../core/merging';
import { action } from '../core/ui/action';
import { DialogsService } from '../core/ui/dialogs.service';
import { EvidenceSourceComponent } from './evidence-source.component';
import { PendingPhotosService } from './pending-photos.service';
import type { ObjectDetection, UploadResult } from './photo';
import { PhotoSquaresComponent } from './photo-squares.component';
import { type PhotoOptions, PhotosService } from './photos.service';
import { bestOf } from './recognition';
import { RecognitionComponent } from './recognition.component';
import { UploadStateComponent } from './upload-state.component';

/** Which of the recognised objects are shown. `best` is for several photos of the same thing, which are graded together. */
const GRADED = {
  all: (found: ObjectDetection[]) => found,
  none: () => [],
  first: (found: ObjectDetection[]) => found.slice(0, 1),
  last: (found: ObjectDetection[]) => found.slice(-1),
  best: bestOf,
};

/**
 * A form field for evidence: its name and state, and the photo or the button that takes it. Bind `[(photo)]`, or `[(photos)]` (a
 * list from the start) with the limit `most`. The value has to be in a draft. Submitting has to wait while
 * `PhotosService.missing()` is set. A `<fieldset disabled>` locks the field. Content that is put inside replaces the name.
 * Documents are photographed, or chosen from the phone's photos.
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
  /** The photo's name in messages, if several photos have the same label. */
  readonly nameInMessages = input('');
  readonly photo = model<UploadResult>();
  readonly photos = model<UploadResult[]>();
  readonly most = input(Infinity);
  readonly optional = input(false, { transform: booleanAttribute });
  readonly size = input<PictureSize>('square');
  readonly filedAs = input<PhotoOptions['filedAs']>('photo');
  /** What the server should recognise on the photo, and which of the objects that it finds are shown. */
  readonly objects = input<string>();
  readonly graded = input<keyof typeof GRADED>('all');
  /** The name of an object if the server returns none. */
  readonly objectName = input('');
  /** The camera button's text, if these photos only add to another one, whose field shows the name and state. */
  readonly more = input('');
  /** The camera button first asks whether the user wants to take a photo, or to choose one or a document. */
  readonly fromAnywhere = input(false, { transform: booleanAttribute });
  /** The text of the button that removes a photo. */
  readonly removal = input('Remove');

  /** The camera is about to open. */
  readonly taking = output();

  protected readonly isDocument = computed(() => this.filedAs() === 'document');
  protected readonly several = computed(() => !!this.photos() && this.most() > 1);
  private readonly content = computed(() => this.photos() ?? [this.photo()].filter((photo) => !!photo));
  /** The photos on screen. A new one appears once it is uploaded, or if that takes longer. */
  protected readonly held = linkedSignal<{ content: UploadResult[]; isTaking: boolean }, UploadResult[]>({
    source: () => ({ content: this.content(), isTaking: this.take.busy() }),
    computation: ({ content, isTaking }, before) => (isTaking && before ? before.value : content),
  });
  protected readonly addresses = computed(() => this.held().map(({ url }) => url));
  protected readonly room = computed(() => this.held().length < (this.several() ? this.most() : 1));
  protected readonly found = computed(() =>
    GRADED[this.graded()](this.held().flatMap((photo) => photo.objDetection ?? [])),
  );

  /** Why the latest photo is missing. */
  protected readonly refusal = signal('');

  readonly take = action(
    async (old?: UploadResult, from?: PhotoOptions['from']) => {
      this.refusal.set('');
      this.taking.emit();
      const photo = await this.service.take({
        label: this.nameInMessages() || this.label(),
        size: this.size(),
        filedAs: this.filedAs(),
        objects: this.objects(),
        from,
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
    // A photo that can't be uploaded is removed, and the one that it was to replace comes back.
    effect(() => {
      const [{ address, refusal } = {}] = this.pending.pendingIn(this.content());
      if (refusal) untracked(() => this.drop(address!, refusal));
    });
  }

  /** Takes a photo, or one that replaces `old`. With `fromAnywhere`, the user first chooses where it comes from. */
  protected async add(old?: UploadResult): Promise<void> {
    if (!this.fromAnywhere()) return void this.take(old);
    const source: PhotoOptions['from'] = await this.dialogs.open(EvidenceSourceComponent, {}, 'small-dialog');
    if (source) await this.take(old, source);
  }

  protected async show(photo: UploadResult): Promise<void> {
    const changes = this.isDocument() ? [this.removal()] : ['Retake', this.removal()];
    const choices = this.service.isReadonly() ? [] : changes;
    if (this.pending.pendingIn(photo).length) this.pending.retry();
    const choice = await this.dialogs.popupImage(photo.url, this.label(), choices);
    if (choice === 'Retake') await this.add(photo);
    if (choice !== this.removal()) return;
    this.change(photo);
    void this.service.deletePhoto(photo.url);
  }

  private drop(url: string, refusal: string): void {
    this.refusal.set(refusal);
    this.change({ url }, this.pending.replacedBy(url));
    void this.pending.delete(url);
  }

  /** Replaces, adds or removes a photo. The old one may have been uploaded meanwhile. */
  private change(old?: UploadResult, photo?: UploadResult): void {
    const content = this.content();
    // The record may have reloaded while the photo was open, with a newly signed address.
    const index = content.findIndex((each) => old && isEquivalent(each, this.pending.latest(old)));
    const photos = content.toSpliced(index < 0 ? content.length : index, 1, ...(photo ? [photo] : []));
    if (this.photos()) this.photos.set(photos);
    else this.photo.set(photos.at(-1));
  }
}
