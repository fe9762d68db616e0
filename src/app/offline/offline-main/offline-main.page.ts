import { Component, DestroyRef, inject, signal, untracked, viewChild } from '@angular/core';
import { counted } from '../../core/counted';
import { action } from '../../core/ui/action';
import { DateTextPipe } from '../../core/ui/date-text.pipe';
import { DialogsService } from '../../core/ui/dialogs.service';
import { ListCardComponent } from '../../core/ui/list-card.component';
import { type ListTab, ListsComponent } from '../../core/ui/lists.component';
import { WarningsComponent } from '../../core/ui/warnings.component';
import { whenChanged } from '../../core/ui/when-changed';
import { type EndedStatus, type OfflinePermitRecord, endingOf } from '../../offline-store/offline-permit';
import { OfflinePermitService } from '../../offline-store/offline-permit.service';
import { PermitUploadService } from '../../offline-store/permit-upload.service';
import { StoredPermitsService } from '../../offline-store/stored-permits.service';
import { PhotoSquaresComponent } from '../../photos/photo-squares.component';
import { reviewed } from '../offline-review/reviewed';
import { OfflineProfileComponent } from '../offline-profile.component';
import { WalkService } from '../walk.service';
import { capture } from './capture';
import { UploadedPermitsComponent } from './uploaded-permits.component';

/** A permit with its place among those of its status: it has no other number yet. */
interface Row {
  _id: string;
  permit: OfflinePermitRecord;
  place: number;
  /** What endangers the people at work. */
  warnings: string[];
}

const TABS = { approved: 'Active', terminated: 'Terminated', closed: 'Closed' } as const;

/** The permits of a kind that wait on the phone, and how far they are on their way to the server. */
@Component({
  selector: 'app-offline-main',
  imports: [
    DateTextPipe,
    ListCardComponent,
    ListsComponent,
    OfflineProfileComponent,
    PhotoSquaresComponent,
    UploadedPermitsComponent,
    WarningsComponent,
  ],
  templateUrl: './offline-main.page.html',
  styleUrl: './offline-main.page.css',
})
export class OfflineMainPage {
  private readonly offline = inject(OfflinePermitService);
  private readonly uploads = inject(PermitUploadService);
  private readonly lists = viewChild.required(ListsComponent);
  protected readonly counted = counted;
  protected readonly dialogs = inject(DialogsService);
  protected readonly endingOf = endingOf;
  protected readonly progress = this.uploads.progress;
  protected readonly stored = inject(StoredPermitsService).permits;
  protected readonly walk = inject(WalkService);
  protected readonly capture = capture(untracked(this.walk.kind));

  protected readonly shown = signal<string | undefined>(
    TABS[untracked(this.walk.shownBefore) as keyof typeof TABS],
  );
  protected readonly tabs: ListTab<Row>[] = Object.entries(TABS).map(([status, name]) => ({
    name,
    lists: [
      {
        name,
        rows: () => this.permitsThatAre(status),
        empty: `No ${name.toLowerCase()} permits on this phone`,
      },
    ],
  }));

  constructor() {
    // Until then what was just captured can still be ended. High-risk permits wait longer: for a new connection, or a pull.
    if (untracked(this.walk.kind) === 'cs') inject(DestroyRef).onDestroy(() => this.send());
    // What has left the phone leaves the list; what couldn't says why.
    whenChanged(
      () => `${this.progress().permits} ${this.progress().present?._id}`,
      () => this.lists().reload(),
    );
  }

  /** What holds a permit up, it says itself. */
  protected send(): void {
    this.uploads.uploadPendingPermits().catch(() => undefined);
  }

  private async permitsThatAre(status: string): Promise<Row[]> {
    const permits = await this.offline.getPermitsFromLocalStorage(untracked(this.walk.kind));
    return permits
      .filter(({ permit_status }) => permit_status === status)
      .map((permit, index) => ({
        _id: permit._id,
        permit,
        place: index + 1,
        warnings: status === 'approved' ? reviewed(permit).flatMap(({ warnings }) => warnings) : [],
      }));
  }

  /** How far a permit is on its way. */
  protected stateOf({ _id, permit_status, upload }: OfflinePermitRecord): string {
    if (this.progress().present?._id === _id) return 'Being sent';
    if (upload?.permit_id) {
      return upload.ending
        ? "You ended this permit, but it's still open on the server. Tell the Permit Issuer."
        : 'Partly sent';
    }
    // Also after a try: without an answer nobody knows what became of it.
    const unknown = 'Not confirmed by the server yet';
    const isOpen = permit_status === 'approved';
    return isOpen ? `${unknown}. It uploads automatically. After that, you can’t close it here` : unknown;
  }

  protected readonly end = action(
    (permit: OfflinePermitRecord, status: EndedStatus) =>
      this.offline.endPermit(permit, status).finally(() => this.lists().reload()),
    { overlay: false },
  );

  protected async look(permit: OfflinePermitRecord): Promise<void> {
    this.offline.setActivePermit(permit);
    const { data, list } = this.walk.walk();
    await this.walk.open(data[0].path, {
      isUpdate: true,
      isReadonly: true,
      redirectTo: `tabs-offline/${list.path}`,
      redirectData: JSON.stringify({ tab: permit.permit_status }),
    });
  }
}
