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

/** How many cards are rendered at once: as many as most lists have. Each takes a slow phone 2 ms. */
const SHORT = 20;

/** Rows are tracked by id, so that a reloaded list keeps its cards. The number stands in for a card until it is rendered. */
interface Identified {
  _id?: string;
  checklist_id?: string;
  id?: string;
  permit_number?: string;
  checklist_number?: string;
}

export interface List<Row> {
  /** As its tab says it. */
  name: string;
  /** Without it, there is something else on its tab. */
  rows?: () => Promise<Row[]>;
  /** Lists of the first tab with the same `rows` are loaded together; each shows those that belong to it. */
  shows?: (row: Row) => boolean;
  /** What stands above its rows, and in their place while it has none. */
  heading?: string;
  empty: string;
  /** Of the first list alone: it is offered only while it has rows. */
  onlyFilled?: true;
}

/** A tab of the console, with its list or several. */
export interface ListTab<Row> {
  name: string;
  lists: List<Row>[];
  /** It opens with the list that was seen there last, not with its first. */
  keepsList?: true;
}

/**
 * A console: the lists of whoever signed in, under one or two rows of tabs. `<ng-template let-row let-list="list">`
 * inside is the card of a row; what else is put inside stands above the tabs, what is marked `below` under them, and
 * `footer` below the lists.
 * `shown` is the name of the list on screen.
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
      <app-updated [of]="onPhone() ? [] : [rows()]" hint="Pull down to refresh..." />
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
        @let isRendered = $index < SHORT || $last || place.wasNear();
        <!-- A card that isn't rendered yet may be the way to running work. -->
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
  /** Its rows come from this phone, not from the server. */
  readonly onPhone = input(false, { transform: booleanAttribute });
  /** The user has pulled the lists down. */
  readonly refreshed = output();
  /** The rows in view. Each time that the list is loaded they are new objects. */
  readonly inView = output<Row[]>();
  protected readonly SHORT = SHORT;
  protected readonly card = contentChild.required(TemplateRef);
  private readonly places = viewChildren<ListRowDirective<Row>>(ListRowDirective);

  protected readonly first = computed(() => this.tabs()[0].lists[0]);
  private readonly isFirstGone: Signal<boolean> = computed(
    () => !!this.first().onlyFilled && this.inList(this.first(), this.firstRows.value())?.length === 0,
  );
  protected readonly offered = computed(() => (this.isFirstGone() ? this.tabs().slice(1) : this.tabs()));
  protected readonly tab = computed(
    () =>
      this.offered().find(({ lists }) => lists.some(({ name }) => name === this.shown())) ??
      this.offered()[0],
  );
  protected readonly list = computed(
    () => this.tab().lists.find(({ name }) => name === this.shown()) ?? this.tab().lists[0],
  );

  /** The list that was seen last on each tab. */
  private readonly seen = new Map<unknown, unknown>();

  private readonly isWithFirst = computed(() => this.list().rows === this.first().rows);

  /** They are there whenever the user comes back to them, and tell whether their list is offered. */
  protected readonly firstRows: Loadable<Row[]> = loadable(
    () => this.first().rows,
    (rows) => rows(),
    { isLive: true },
  );
  protected readonly otherRows = loadable(
    () => (this.isWithFirst() ? undefined : this.list().rows),
    (rows) => rows(),
    { isLive: true },
  );
  /** What is on screen. */
  protected readonly rows = computed(() => (this.isWithFirst() ? this.firstRows : this.otherRows));

  constructor() {
    effect(() => this.inView.emit(this.places().flatMap((place) => (place.isInView() ? place.row() : []))));
    // Whoever comes here again finds the lists as they stand now, also where he was here already.
    const now = address();
    whenChanged(
      () => now().toString(),
      () => this.startAgain(),
    );
  }

  protected keyOf({ _id, checklist_id, id }: Row): string | undefined {
    return _id ?? checklist_id ?? id;
  }

  protected inList({ shows = () => true }: List<Row>, rows?: Row[]): Row[] | undefined {
    return rows?.filter(shows);
  }

  /** Something that is on screen has changed. */
  reload(): void {
    void this.refresh(this.rows());
  }

  private refresh(list: Loadable<Row[]>): Promise<void> {
    return list.refresh().catch((thrown) => this.toasts.failure(thrown));
  }

  /** Back to the list with which it opens, as things stand now. */
  startAgain(): void {
    this.shown.set(undefined);
    this.seen.clear();
    for (const list of [this.firstRows, this.otherRows]) void this.refresh(list);
  }

  protected choose(tab: unknown): void {
    this.seen.set(this.tab().name, this.list().name);
    const { keepsList, lists } = this.tabs().find(({ name }) => name === tab)!;
    this.show((keepsList && this.seen.get(tab)) ?? lists[0].name);
  }

  protected show(list: unknown): void {
    const isBack = list === this.first().name && this.shown() !== list;
    this.shown.set(list as string);
    if (isBack) void this.refresh(this.firstRows);
  }
}
