import { NgTemplateOutlet } from '@angular/common';
import {
  Component,
  type Signal,
  TemplateRef,
  booleanAttribute,
  computed,
  contentChild,
  effect,
  inject,
  input,
  model,
  output,
  viewChildren,
} from '@angular/core';
import { IonSegment } from '@ionic/angular/ion-segment';
import { IonSegmentButton } from '@ionic/angular/ion-segment-button';
import { address } from './address';
import { ListRowDirective } from './list-row.directive';
import { type Loadable, loadable } from './loadable';
import { RefresherComponent } from './refresher.component';
import { ScreenComponent } from './screen.component';
import { ToastsService } from './toasts.service';
import { UpdatedComponent } from './updated.component';
import { WaitingComponent } from './waiting.component';
import { whenChanged } from './when-changed';

/** How many cards are rendered at once: enough for most lists. Each takes 2 ms on a slow phone. */
const INITIAL_CARDS = 20;

/** Rows are tracked by id, so that a reloaded list keeps its cards. The number is shown until the card is rendered. */
interface Identified {
  _id?: string;
  checklist_id?: string;
  id?: string;
  permit_number?: string;
  checklist_number?: string;
}

export interface List<Row> {
  /** The text of its tab. */
  name: string;
  /** Loads the rows. Without it, the tab shows other content. */
  rows?: () => Promise<Row[]>;
  /** Filters the rows. Lists with the same `rows` as the first list are loaded together with it. */
  shows?: (row: Row) => boolean;
  heading?: string;
  empty: string;
  /** Only for lists of the first tab: hidden while it is empty. If all of them are, their tab is hidden, too. */
  onlyFilled?: true;
}

/** A tab of the console, with one or more lists. */
export interface ListTab<Row> {
  name: string;
  lists: List<Row>[];
  /** Opens with the list that was shown last on this tab, not with the first. */
  keepsList?: true;
}

/**
 * A console: the signed-in user's lists, under one or two rows of tabs. `<ng-template let-row let-list="list">` is the card
 * of a row. Other content goes above the tabs, content marked `below` under them, and `footer` below the lists. `shown` is
 * the name of the list on screen.
 */
@Component({
  selector: 'app-lists',
  imports: [
    IonSegment,
    IonSegmentButton,
    ListRowDirective,
    NgTemplateOutlet,
    RefresherComponent,
    ScreenComponent,
    UpdatedComponent,
    WaitingComponent,
  ],
  template: `
    <app-screen [heading]="heading()" settings>
      <app-updated
        [of]="onPhone() ? [] : [rows()]"
        [risk]="risk()(inList(list(), rows().value()) ?? [])"
        expires
        hint="Pull down to refresh..."
      />
      <app-refresher [of]="[firstRows, otherRows]" (refreshed)="refreshed.emit()" />
      <ng-content />
      @if (offered().length > 1) {
        <ion-segment aria-label="Lists" [value]="tab().name" (ionChange)="choose($event.detail.value)">
          @for (tab of offered(); track tab.name) {
            <ion-segment-button [value]="tab.name">{{ tab.name }}</ion-segment-button>
          }
        </ion-segment>
      }
      @if (tab().lists.length > 1) {
        <ion-segment
          [attr.aria-label]="tab().name"
          [value]="list().name"
          (ionChange)="show($event.detail.value)"
        >
          @for (list of tab().lists; track list.name) {
            <ion-segment-button [value]="list.name">{{ list.name }}</ion-segment-button>
          }
        </ion-segment>
      } @else if (list().name !== tab().name || offered().length === 1) {
        <h2 class="title">{{ list().name }}</h2>
      }
      <ng-content select="[below]" />
      <app-waiting [of]="rows()" />
      @for (row of inList(list(), rows().value()); track keyOf(row) ?? row) {
        @if ($first && list().heading) {
          <h2 class="title">{{ list().heading }}</h2>
        }
        @let isRendered = $index < INITIAL_CARDS || $last || place.wasNear();
        <!-- A card that isn't rendered yet may lead to running work: no overlay may cover it. -->
        <div #place="listRow" [appListRow]="row" [class.stops-work]="!isRendered">
          @if (isRendered) {
            <ng-container
              [ngTemplateOutlet]="card()"
              [ngTemplateOutletContext]="{ $implicit: row, list: list().name }"
            />
          } @else {
            <article class="card placeholder">
              <h2 class="title">{{ row.permit_number ?? row.checklist_number }}</h2>
            </article>
          }
        </div>
      } @empty {
        @if (rows().value()) {
          <p class="centred">{{ list().empty }}</p>
        }
      }
      <ng-content footer select="[footer]" />
    </app-screen>
  `,
  styles: `
    [appListRow] {
      display: grid;
      grid-template-columns: minmax(0, 1fr);
    }
    .placeholder {
      height: 175px;
    }
  `,
})
export class ListsComponent<Row extends Identified> {
  private readonly toasts = inject(ToastsService);
  readonly heading = input.required<string>();
  readonly tabs = input.required<ListTab<Row>[]>();
  readonly shown = model<string>();
  /** The rows come from this phone, not from the server. */
  readonly onPhone = input(false, { transform: booleanAttribute });
  /** What may have happened since these rows were loaded, if work is running. */
  readonly risk = input<(rows: Row[]) => string>(() => '');
  /** The user has pulled the lists down. */
  readonly refreshed = output();
  /** The rows in view. They are new objects each time the list is loaded. */
  readonly inView = output<Row[]>();
  protected readonly INITIAL_CARDS = INITIAL_CARDS;
  protected readonly card = contentChild.required(TemplateRef);
  private readonly places = viewChildren<ListRowDirective<Row>>(ListRowDirective);

  private readonly first = computed(() => this.tabs()[0].lists[0]);
  protected readonly offered: Signal<ListTab<Row>[]> = computed(() => {
    const [first, ...others] = this.tabs();
    const rows = this.firstRows.value();
    const filled = first.lists.filter((list) => !list.onlyFilled || this.inList(list, rows)?.length);
    // Without a network, an empty list says more than the next tab, which may not load.
    const isLoaded = ({ lists }: ListTab<Row>) =>
      lists.some((list) => list.rows === first.lists[0].rows && this.inList(list, rows)?.length);
    if (!filled.length && rows && (!this.firstRows.isRemembered() || others.some(isLoaded))) return others;
    // While the rows are unknown, the first list stands for all that may be hidden.
    return [{ ...first, lists: filled.length ? filled : first.lists.slice(0, 1) }, ...others];
  });
  protected readonly tab = computed(
    () =>
      this.offered().find(({ lists }) => lists.some(({ name }) => name === this.shown())) ??
      this.offered()[0],
  );
  protected readonly list = computed(
    () => this.tab().lists.find(({ name }) => name === this.shown()) ?? this.tab().lists[0],
  );

  /** By tab, the list that was shown last. */
  private readonly lastShown = new Map<unknown, unknown>();

  private readonly isWithFirst = computed(() => this.list().rows === this.first().rows);

  /** Always loaded: they decide whether the first tab is offered, and are there when the user comes back to it. */
  protected readonly firstRows: Loadable<Row[]> = loadable(
    () => this.first().rows,
    (rows) => rows(),
    { isLive: true, name: () => this.nameOf(this.first()) },
  );
  protected readonly otherRows = loadable(
    () => (this.isWithFirst() ? undefined : this.list().rows),
    (rows) => rows(),
    { isLive: true, name: () => this.nameOf(this.list()) },
  );
  /** The rows on screen. */
  protected readonly rows = computed(() => (this.isWithFirst() ? this.firstRows : this.otherRows));

  constructor() {
    effect(() => this.inView.emit(this.places().flatMap((place) => (place.isInView() ? place.row() : []))));
    // The screen stays open if only the query of its address changes. That counts as a new visit, too.
    const current = address();
    whenChanged(
      () => current().toString(),
      () => this.startAgain(),
    );
  }

  private nameOf({ name }: List<Row>): string {
    return `${this.heading()}: ${name}`;
  }

  protected keyOf({ _id, checklist_id, id }: Row): string | undefined {
    return _id ?? checklist_id ?? id;
  }

  protected inList({ shows = () => true }: List<Row>, rows?: Row[]): Row[] | undefined {
    return rows?.filter(shows);
  }

  /** Refreshes the list on screen after one of its rows has changed. */
  reload(): void {
    void this.refresh(this.rows());
  }

  private refresh(list: Loadable<Row[]>): Promise<void> {
    return list.refresh().catch((thrown) => this.toasts.failure(thrown));
  }

  /** Goes back to the first list, and refreshes all rows. */
  startAgain(): void {
    this.shown.set(undefined);
    this.lastShown.clear();
    for (const list of [this.firstRows, this.otherRows]) void this.refresh(list);
  }

  protected choose(tab: unknown): void {
    this.lastShown.set(this.tab().name, this.list().name);
    const { keepsList, lists } = this.offered().find(({ name }) => name === tab)!;
    this.show((keepsList && this.lastShown.get(tab)) ?? lists[0].name);
  }

  protected show(list: unknown): void {
    const hasChanged = this.shown() !== list;
    this.shown.set(list as string);
    if (hasChanged && this.isWithFirst()) void this.refresh(this.firstRows);
  }
}
