import { NgTemplateOutlet } from '@angular/common';
import { Component, computed, inject, input, linkedSignal, output, signal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { DateFieldComponent } from '../core/ui/date-field.component';
import { DateTextPipe } from '../core/ui/date-text.pipe';
import { DialogsService } from '../core/ui/dialogs.service';
import { removeCharacters } from '../core/ui/remove-characters';
import { elementScroller } from '../core/ui/scrolling';
import { InputTrimDirective } from '../core/ui/trim.directive';
import { OpenPermitService } from '../permits/open-permit';
import { EvidenceComponent } from '../photos/evidence.component';
import { PendingPhotosService } from '../photos/pending-photos.service';
import type { UploadResult } from '../photos/photo';
import { PhotoSlotComponent } from '../photos/photo-slot.component';
import { PhotosService } from '../photos/photos.service';
import { EquipmentCheckComponent } from './equipment-check.component';
import type { Host } from './hosts';
import { OBJECTS } from './item';
import type { Item } from './items';
import { type NamedRow, updateRows } from './named-rows';
import { applies, enter, limitOf, oppositeOf, photoLockOf, tick, withRequiredItems } from './rules';
import type { Entry, NamedItem, WorkForm } from './work-form';

/** All named items, and the name of a new one. */
type NamedItems = Required<Pick<Entry, 'others'>> & Pick<Entry, 'naming'>;

/** One row of the form: the item's box, name and state, its photo, and its details below. */
@Component({
  selector: 'app-work-item',
  imports: [
    DateFieldComponent,
    DateTextPipe,
    EvidenceComponent,
    InputTrimDirective,
    IonIcon,
    NgTemplateOutlet,
    PhotoSlotComponent,
  ],
  templateUrl: './work-item.component.html',
  styleUrl: './work-item.component.css',
  host: { '[class.within]': '!!item().within', '[class.chosen]': 'chosen()' },
})
export class WorkItemComponent {
  private readonly dialogs = inject(DialogsService);
  private readonly pending = inject(PendingPhotosService);
  private readonly permit = inject(OpenPermitService, { optional: true });
  private readonly show = elementScroller();
  protected readonly photos = inject(PhotosService);

  readonly item = input.required<Item>();
  readonly form = input.required<WorkForm>();
  readonly host = input.required<Host>();
  /** Why the item can't be ticked now. */
  readonly lock = input<string>();
  /** The item needs no certificate, or a team member is known to hold it. */
  readonly certified = input(false);
  /** Something is missing here that "Next" requires. */
  readonly due = input(false);
  /** A change to apply to the latest form: the photo of another row may arrive at the same time. */
  readonly changed = output<(form: WorkForm) => WorkForm>();

  /** The user has hidden a machine's details. */
  protected readonly isFolded = signal(false);
  protected readonly entry = computed<Entry>(() => this.form()[this.item().id] ?? {});
  /** The rows of the named items. Their keys tell them apart while names and photos change. */
  protected readonly others = linkedSignal<NamedItem[], NamedRow[]>({
    source: () => this.entry().others ?? [],
    computation: (items, before) => updateRows(before?.value ?? [], items),
  });
  /** The name that was typed when its field was closed. In the form, it would count as an item that lacks its photo. */
  private typedName = '';
  /** Why the server has refused the photo of the item whose name is in the field for a new one. */
  protected readonly refusal = signal('');
  protected readonly chosen = computed(() => applies(this.form(), this.item().id, this.host()));
  protected readonly name = computed(() => this.item().title ?? this.item().label);
  protected readonly objectName = computed(() => OBJECTS[this.item().object!] ?? '');
  /** What has to be done before the photo can be taken. */
  protected readonly photoLock = computed(() =>
    this.chosen() && !this.entry().photo ? photoLockOf(this.form(), this.item().id, this.host()) : undefined,
  );
  protected readonly limit = computed(() => limitOf(this.form(), this.item()));
  /** What is missing, unless an empty photo slot shows it. */
  protected readonly issueText = computed(() => {
    if (this.photoLock()) return this.photoLock();
    const opposite = this.chosen() && oppositeOf(this.form(), this.item().id, this.host());
    if (opposite) return `Can't be combined with "${opposite.label}"`;
    if (!this.due() || (this.chosen() && this.item().kind !== 'machine')) return '';
    return this.item().kind === 'machine' ? 'PMA details needed' : 'Needed for the selected work';
  });

  protected enter(parts: Entry): void {
    this.changed.emit((form) => enter(form, this.item().id, parts));
  }

  protected enterNumber(field: HTMLInputElement): void {
    this.enter({ number: this.item().digits ? removeCharacters(field, /\D/) : field.value });
  }

  protected answer(ticked: boolean): void {
    this.isFolded.set(false);
    this.changed.emit((form) => tick(form, this.item().id, ticked, this.host()));
  }

  /** Ticks or unticks the box. If the item has a checklist, the user has to agree to that first. */
  protected async press(press: Event): Promise<void> {
    const { checklist } = this.item();
    if (!checklist || this.chosen()) return this.answer(!this.chosen());
    press.preventDefault();
    const inputs = { checklist, permit: this.permit?.record };
    if (await this.dialogs.open(EquipmentCheckComponent, inputs)) this.answer(true);
  }

  protected toggleNew(): void {
    const { naming } = this.entry();
    const isOpen = naming !== undefined;
    this.refusal.set('');
    this.enter({ naming: isOpen ? undefined : this.typedName });
    this.typedName = (this.item().keepsName && naming) || '';
    if (!isOpen) this.show('.new');
  }

  protected add(photo: UploadResult | undefined): void {
    this.changeOthers(({ others, naming = '' }) => ({ others: [...others, { name: naming.trim(), photo }] }));
  }

  /** Changes a named item. Without `changed`, removes it. */
  protected changeOther(row: NamedRow, changed?: Partial<NamedItem>): void {
    this.changeOthers(({ others, naming }) => {
      const item = this.latest(row, others);
      const change = (other: NamedItem) => (changed ? { ...other, ...changed } : []);
      return { others: others.flatMap((other) => (other === item ? change(other) : other)), naming };
    });
  }

  /**
   * Changes the photo of a named item. Without `photo`, removes the item: it needs one. If the server has refused the photo, the
   * item's name returns to the field for a new item. While another name is there, the item stays without a photo.
   */
  protected changePhoto(row: NamedRow, photo?: UploadResult): void {
    const [{ refusal } = {}] = this.pending.pendingIn(row.item.photo);
    if (photo || !refusal) return this.changeOther(row, photo && { photo });
    this.changeOthers(({ others, naming }) => {
      const item = this.latest(row, others);
      if (!item?.name.trim() || naming?.trim()) {
        return { others: others.map((other) => (other === item ? { name: other.name } : other)), naming };
      }
      this.refusal.set(refusal);
      return { others: others.filter((other) => other !== item), naming: item.name };
    });
  }

  /** The row's item. The form may have changed since the row was shown. */
  private latest({ key }: NamedRow, others: NamedItem[]): NamedItem | undefined {
    return updateRows(this.others(), others).find((row) => row.key === key)?.item;
  }

  private changeOthers(change: (items: NamedItems) => NamedItems): void {
    const { id } = this.item();
    this.changed.emit((form) => {
      const { others: before = [], naming: typed } = form[id] ?? {};
      const { others, naming } = change({ others: before, naming: typed });
      // With the last one, equipment that only these items required is removed, too.
      if (!others.length) return enter(tick(form, id, false, this.host()), id, { naming });
      const next = enter(form, id, { others, naming });
      return others.length > before.length ? withRequiredItems(next, id, this.host()) : next;
    });
  }
}
