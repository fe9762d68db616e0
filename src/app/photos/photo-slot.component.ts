import {
  Component,
  DestroyRef,
  booleanAttribute,
  computed,
  inject,
  input,
  model,
  output,
} from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { CameraClosed, type PictureSize } from '../core/device/camera.service';
import { action } from '../core/ui/action';
import { DialogsService } from '../core/ui/dialogs.service';
import { EvidenceSourceComponent } from './evidence-source.component';
import type { ObjectDetection, UploadResult } from './photo';
import { PhotoSquaresComponent } from './photo-squares.component';
import { type PhotoWish, PhotosService } from './photos.service';
import { bestOf } from './recognition';
import { RecognitionComponent } from './recognition.component';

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
 * list from the start) with the `most` there may be. What is put inside stands in place of the name. Submitting has
 * to wait while `PhotosService.busy`; a `<fieldset disabled>` locks it.
 * A document is photographed, or chosen from the phone's pictures.
 */
@Component({
  selector: 'app-photo-slot',
  imports: [IonIcon, PhotoSquaresComponent, RecognitionComponent],
  templateUrl: './photo-slot.component.html',
  styleUrl: './photo-slot.component.css',
  host: { '[class.more]': '!!more()' },
})
export class PhotoSlotComponent {
  private readonly dialogs = inject(DialogsService);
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
  protected readonly held = computed(() => this.photos() ?? [this.photo()].filter((photo) => !!photo));
  protected readonly addresses = computed(() => this.held().map(({ url }) => url));
  protected readonly room = computed(() => this.held().length < (this.several() ? this.most() : 1));
  protected readonly found = computed(() =>
    GRADED[this.graded()](this.held().flatMap((photo) => photo.objDetection ?? [])),
  );

  /** The new photo is stored before the old one goes. */
  readonly take = action(
    async (old?: UploadResult, from?: PhotoWish['from']) => {
      this.taking.emit();
      const source = this.fromAnywhere() ? await this.chooseSource() : from;
      const photo = await this.service.take({
        size: this.size(),
        filedAs: this.filedAs(),
        objects: this.objects(),
        from: source,
      });
      if (this.screen.destroyed) return;
      const place = this.addresses().indexOf(old?.url ?? '');
      this.keep(place < 0 ? [...this.held(), photo] : this.held().with(place, photo));
      if (old) void this.service.deletePhoto(old.url);
    },
    { overlay: false },
  );

  constructor() {
    this.service.watch(this.take.busy);
  }

  protected async show(photo: UploadResult): Promise<void> {
    const changes = this.isDocument() ? ['Remove'] : ['Retake', 'Remove'];
    const choices = this.service.isReadonly() ? [] : changes;
    const choice = await this.dialogs.popupImage(photo.url, this.label(), choices);
    if (choice === 'Retake') await this.take(photo);
    if (choice !== 'Remove') return;
    this.keep(this.held().filter(({ url }) => url !== photo.url));
    void this.service.deletePhoto(photo.url);
  }

  private async chooseSource(): Promise<PhotoWish['from']> {
    const source: PhotoWish['from'] = await this.dialogs.open(EvidenceSourceComponent, {}, 'small-dialog');
    if (!source) throw new CameraClosed();
    return source;
  }

  private keep(photos: UploadResult[]): void {
    if (this.photos()) this.photos.set(photos);
    else this.photo.set(photos.at(-1));
  }
}
