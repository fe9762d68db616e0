import { Component, DestroyRef, type OnInit, computed, inject, input, model, signal } from '@angular/core';
import { FoldComponent } from '../core/ui/fold.component';
import { inSight, leading } from '../core/ui/in-sight';
import { QuestionsService } from '../core/ui/questions.service';
import { ToastsService } from '../core/ui/toasts.service';
import { PhotosService } from '../photos/photos.service';
import {
  type Certificates,
  type CertifiedWork,
  certificateWarning,
  certificatesToAsk,
  uncertain,
  uncertified,
} from './certificates';
import { type Host, itemFor } from './hosts';
import { type Item, type ItemId, PAGES, type PageId, type Segment } from './items';
import { type Gap, gapsOf, mayGoOn, missingOn, needed, refusals, whereToFill } from './gaps';
import { applies, isEntered, lockOf, rowsOf, tick } from './rules';
import type { WorkForm } from './work-form';
import { WorkItemComponent } from './work-item.component';

/**
 * One page of the form for high-risk work. Its host keeps what is entered, and awaits `check` before it saves:
 *
 *     <app-work-form #work page="work" [host]="HOSTS.edit" [isCertified]="isCertified" [(form)]="entered" />
 *     <app-missing [lack]="work.missing()" />
 *     <button [disabled]="!work.mayGoOn() || !!photos.missing()" (click)="checkAndSave()">
 */
@Component({
  selector: 'app-work-form',
  imports: [FoldComponent, WorkItemComponent],
  templateUrl: './work-form.component.html',
  styleUrl: './work-form.component.css',
})
export class WorkFormComponent implements OnInit {
  private readonly lead = leading();
  private readonly photos = inject(PhotosService);
  private readonly questions = inject(QuestionsService);
  private readonly screen = inject(DestroyRef);
  private readonly show = inSight();
  private readonly toasts = inject(ToastsService);

  readonly page = input.required<PageId>();
  readonly host = input.required<Host>();
  readonly form = model.required<WorkForm>();
  /** Asks whether somebody in the team holds a certificate, where the host's items need one. */
  readonly isCertified = input<(work: CertifiedWork) => Promise<boolean>>();

  protected readonly certificates = signal<Certificates>({});
  private readonly opened = signal<readonly Segment['key'][]>([]);
  protected readonly cards = computed(() =>
    PAGES[this.page()].segments
      .filter(({ key }) => key !== this.host().omits)
      .map((card: Segment) => {
        const items = card.items.map(({ id }) => itemFor(this.host(), id));
        return { ...card, items, isOpen: computed(() => this.isOpen(card)) };
      }),
  );
  /** Most work belongs to one or two categories: the others stay one line each. */
  protected readonly folds = computed(() => this.page() === 'work');

  readonly mayGoOn = computed(() => mayGoOn(this.form(), this.page(), this.host()));
  readonly missing = computed(() => missingOn(this.form(), this.page(), this.host()));

  protected readonly gapsOf = gapsOf;
  protected readonly lockOf = lockOf;
  protected readonly isDue = (gaps: Gap[], id: ItemId) => gaps.some(({ target: place }) => place === id);
  protected readonly needed = needed;

  /** Whoever comes back to a page that was dropped finds what he was at. */
  ngOnInit(): void {
    for (const card of this.cards())
      if (gapsOf(this.form(), card, this.host()).length) void this.open(card, false);
  }

  /** Whether anything was entered on the page. */
  isEmpty(): boolean {
    return !this.cards().some((card) => isEntered(this.form(), card, this.host()));
  }

  /** Whether the page can be left. If not, it says why and shows what is missing first. */
  async check(): Promise<boolean> {
    const refused = refusals(this.form(), this.page(), this.host());
    if (!refused.length) return this.isCertain();
    const [first] = refused;
    // What the other cards lack, they say themselves.
    const told = refused.filter(({ target: place }) => !place || place === first.target);
    void this.toasts.warning(told.map(({ text }) => text).join(' '));
    this.lead(whereToFill(this.form(), first, this.host()));
    return false;
  }

  /** Whoever only looks is shown what was chosen or answered. */
  protected rowsOf(card: Segment): Item[] {
    const rows = rowsOf(this.form(), card, this.host());
    const isTold = ({ id, kind }: Item) => kind === 'question' || applies(this.form(), id, this.host());
    return this.photos.isReadonly() ? rows.filter(isTold) : rows;
  }

  protected chosenIn({ items }: Segment): string {
    const chosen = items.flatMap(({ id, kind, label, within }) => {
      if (kind === 'photo' || within || !applies(this.form(), id, this.host())) return [];
      return this.form()[id]?.others?.map(({ name }) => name) ?? label;
    });
    return chosen.length > 2 ? `${chosen.length} ticked` : chosen.join(', ');
  }

  private isOpen(card: Segment): boolean {
    if (!this.folds() || this.opened().includes(card.key)) return true;
    // Locked with the form, nobody could open it.
    return this.photos.isReadonly() && isEntered(this.form(), card, this.host());
  }

  protected async toggle(card: Segment): Promise<void> {
    if (this.opened().includes(card.key)) {
      this.opened.update((opened) => opened.filter((key) => key !== card.key));
    } else {
      this.show(`#${card.key}`, 'start');
      await this.open(card);
    }
  }

  private async open(card: Segment, byUser = true): Promise<void> {
    this.opened.update((opened) => [...opened, card.key]);
    const asked = certificatesToAsk(card, this.certificates());
    if (asked.length) await this.certify(card, asked, byUser);
  }

  /** What the server couldn't tell when its card was opened is asked again: nobody climbs on a failed question. */
  private async isCertain(): Promise<boolean> {
    const form = this.form();
    const open = () =>
      this.cards().flatMap((card) => {
        const asked = uncertain(this.form(), card, this.certificates());
        return asked.length ? [{ card, asked }] : [];
      });
    await Promise.all(open().map(({ card, asked }) => this.certify(card, asked)));
    return !open().length && this.form() === form;
  }

  /** Whatever nobody is certified for is unticked once he has read so; unread, it is asked again. Its row says why, too. */
  private async certify(card: Segment, asked: CertifiedWork[], byUser = true): Promise<void> {
    await Promise.all(asked.map((work) => this.ask(work)));
    const dropped = () => uncertified(this.form(), card, this.certificates());
    const warning = certificateWarning(card, this.certificates());
    // After each photo for which the phone dropped the page he would read it again.
    const isDue = warning && !this.screen.destroyed && (byUser || dropped().length);
    if (!isDue || !(await this.questions.tell(warning, 'Ok')) || this.screen.destroyed) return;
    for (const item of dropped()) this.form.update((form) => tick(form, item, false, this.host()));
  }

  /** A question that failed is asked again at the next opening. */
  private async ask(work: CertifiedWork): Promise<void> {
    const learn = (answer?: Certificates[CertifiedWork]) =>
      this.certificates.update((known) => ({ ...known, [work]: answer }));
    learn('asked');
    try {
      learn((await this.isCertified()!(work)) ? 'held' : 'missing');
    } catch (thrown) {
      learn();
      void this.toasts.failure(thrown);
    }
  }
}
