import { Component, DestroyRef, type OnInit, computed, inject, input, model, signal } from '@angular/core';
import { FoldComponent } from '../core/ui/fold.component';
import { elementScroller, issueNavigator } from '../core/ui/scrolling';
import { QuestionsService } from '../core/ui/questions.service';
import { ToastsService } from '../core/ui/toasts.service';
import { PhotosService } from '../photos/photos.service';
import {
  type Certificates,
  type CertifiedWork,
  certificateWarning,
  certificatesToCheck,
  uncertified,
  unconfirmedCertificates,
} from './certificates';
import { HOSTS, type Host, itemFor } from './hosts';
import { type Item, type ItemId, PAGES, type PageId, type Segment } from './items';
import { type Gap, gapsOf, mayGoOn, missingOn, needed, blockingIssues, whereToFill } from './gaps';
import { applies, enter, isEntered, lockOf, rowsOf, tick } from './rules';
import type { WorkForm } from './work-form';
import { WorkItemComponent } from './work-item.component';

/**
 * One page of the form for high-risk work. The screen around it holds the draft, and awaits `check` before it saves:
 *
 *     <app-work-form #work page="work" [host]="HOSTS.edit" [isCertified]="isCertified" [(form)]="entered" />
 *     <app-missing [issue]="work.missing()" />
 *     <button [disabled]="!work.mayGoOn() || !!photos.missing()" (click)="checkAndSave()">
 */
@Component({
  selector: 'app-work-form',
  imports: [FoldComponent, WorkItemComponent],
  templateUrl: './work-form.component.html',
  styleUrl: './work-form.component.css',
})
export class WorkFormComponent implements OnInit {
  private readonly lead = issueNavigator();
  private readonly photos = inject(PhotosService);
  private readonly questions = inject(QuestionsService);
  private readonly screen = inject(DestroyRef);
  private readonly show = elementScroller();
  private readonly toasts = inject(ToastsService);

  readonly page = input.required<PageId>();
  readonly host = input.required<Host>();
  readonly form = model.required<WorkForm>();
  /** Asks the server whether a team member holds a certificate. Required if the host's items need certificates. */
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
  /** Categories can be folded: most work belongs to one or two of them. */
  protected readonly folds = computed(() => this.page() === 'work');

  readonly mayGoOn = computed(() => mayGoOn(this.form(), this.page(), this.host()));
  readonly missing = computed(() => missingOn(this.form(), this.page(), this.host()));

  protected readonly gapsOf = gapsOf;
  protected readonly lockOf = lockOf;
  protected readonly isDue = (gaps: Gap[], id: ItemId) => gaps.some(({ target }) => target === id);
  protected readonly needed = needed;

  /** Opens incomplete cards: Android may have dropped the page while the user was filling them in. */
  ngOnInit(): void {
    for (const card of this.cards())
      if (gapsOf(this.form(), card, this.host()).length) void this.open(card, false);
  }

  /** Whether nothing is entered on the page. */
  isEmpty(): boolean {
    return !this.cards().some((card) => isEntered(this.form(), card, this.host()));
  }

  /** Whether the page can be left. If not, shows the reason, and scrolls to the first gap. */
  async check(): Promise<boolean> {
    const gaps = blockingIssues(this.form(), this.page(), this.host());
    if (!gaps.length) return this.confirmCertificates();
    const [first] = gaps;
    // The other cards show their own gaps.
    const shown = gaps.filter(({ target }) => !target || target === first.target);
    void this.toasts.warning(shown.map(({ text }) => text).join(' '));
    this.lead(whereToFill(this.form(), first, this.host()));
    return false;
  }

  /** A card's rows. A read-only form only shows what is chosen or answered. */
  protected rowsOf(card: Segment): Item[] {
    const rows = rowsOf(this.form(), card, this.host());
    const isFilled = ({ id, kind }: Item) => kind === 'question' || applies(this.form(), id, this.host());
    return this.photos.isReadonly() ? rows.filter(isFilled) : rows;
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
    // The user can't unfold cards in a read-only form.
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
    const unchecked = certificatesToCheck(card, this.certificates());
    if (unchecked.length) await this.checkCertificates(card, unchecked, byUser);
  }

  /**
   * Whether a team member holds each certificate that the ticked work requires. Repeats the checks that failed when a card was
   * opened. Returns false if that has changed the form: the user should see it first.
   */
  private async confirmCertificates(): Promise<boolean> {
    const form = this.form();
    const open = () =>
      this.cards().flatMap((card) => {
        const works = unconfirmedCertificates(this.form(), card, this.certificates());
        return works.length ? [{ card, works }] : [];
      });
    await Promise.all(open().map(({ card, works }) => this.checkCertificates(card, works)));
    return !open().length && this.form() === form;
  }

  /** Checks certificates. If one is missing, shows a warning, and unticks its work once the user has confirmed that. */
  private async checkCertificates(card: Segment, works: CertifiedWork[], byUser = true): Promise<void> {
    await Promise.all(works.map((work) => this.checkCertificate(work)));
    const toUntick = () => uncertified(this.form(), card, this.certificates());
    const warning = certificateWarning(card, this.certificates());
    // If Android drops the page at each photo, the warning isn't repeated each time it reopens.
    const isDue = warning && !this.screen.destroyed && (byUser || toUntick().length);
    if (!isDue || !(await this.questions.tell(warning, 'Ok')) || this.screen.destroyed) return;
    const host = this.host();
    for (const id of toUntick()) {
      // The permit keeps the details of its crane, because an operator may still be registered.
      const keeps = id === 'mobileCrane' && host === HOSTS.edit;
      this.form.update((form) => (keeps ? enter(form, id, { ticked: false }) : tick(form, id, false, host)));
    }
  }

  /** Checks one certificate. After a failure, it is checked again when the card is opened next. */
  private async checkCertificate(work: CertifiedWork): Promise<void> {
    const setState = (state?: Certificates[CertifiedWork]) =>
      this.certificates.update((known) => ({ ...known, [work]: state }));
    setState('loading');
    try {
      setState((await this.isCertified()!(work)) ? 'held' : 'missing');
    } catch (thrown) {
      setState();
      void this.toasts.failure(thrown);
    }
  }
}
