import { Component, DestroyRef, inject, signal, untracked, viewChild } from '@angular/core';
import { pluralize } from '../../core/pluralize';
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
import { WizardService } from '../wizard.service';
import { capture } from './capture';
import { UploadedPermitsComponent } from './uploaded-permits.component';

/** A permit, and its position among those of the same status: it has no number yet. */
interface Row {
  _id: string;
  permit: OfflinePermitRecord;
  place: number;
  /** What endangers the people at work. */
  warnings: string[];
}

const TABS = { approved: 'Active', terminated: 'Terminated', closed: 'Closed' } as const;

/** The permits of one kind that are stored on the phone, and the progress of their upload. */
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
  protected readonly pluralize = pluralize;
  protected readonly dialogs = inject(DialogsService);
  protected readonly endingOf = endingOf;
  protected readonly progress = this.uploads.progress;
  protected readonly stored = inject(StoredPermitsService).permits;
  protected readonly wizard = inject(WizardService);
  protected readonly capture = capture(untracked(this.wizard.kind));

  protected readonly shown = signal<string | undefined>(
    TABS[untracked(this.wizard.openedFromTab) as keyof typeof TABS],
  );
  protected readonly tabs: ListTab<Row>[] = Object.entries(TABS).map(([status, name]) => ({
    name,
    lists: [
      {
        name,
        rows: () => this.permitsWithStatus(status),
        empty: `No ${name.toLowerCase()} permits on this phone`,
      },
    ],
  }));

  constructor() {
    // Open confined-space permits are sent when the user leaves the list: until then, they can still be ended here. High-risk
    // permits wait for a new connection, or for a pull to refresh. Ended permits are sent at once.
    if (untracked(this.wizard.kind) === 'cs') inject(DestroyRef).onDestroy(() => this.send());
    // Removes uploaded permits from the list, and shows why others were not uploaded.
    whenChanged(
      () => `${this.progress().permits} ${this.progress().current?._id}`,
      () => this.lists().reload(),
    );
  }

  /** Uploads the permits. The list shows errors with each permit. */
  protected send(): void {
    this.uploads.uploadPendingPermits().catch(() => undefined);
  }

  private async permitsWithStatus(status: string): Promise<Row[]> {
    const permits = await this.offline.getPermitsFromLocalStorage(untracked(this.wizard.kind));
    return permits
      .filter(({ permit_status }) => permit_status === status)
      .map((permit, index) => ({
        _id: permit._id,
        permit,
        place: index + 1,
        warnings: status === 'approved' ? reviewed(permit).flatMap(({ warnings }) => warnings) : [],
      }));
  }

  /** The upload status of a permit. */
  protected stateOf({ _id, permit_status, upload }: OfflinePermitRecord): string {
    if (this.progress().current?._id === _id) return 'Being sent';
    if (upload?.permit_id) {
      return upload.ending
        ? 'You ended this work, but the server still shows it as open. Tell the Permit Issuer.'
        : 'Partly sent';
    }
    // Also after an attempt without a response: the outcome is unknown.
    const notice = 'Not confirmed by the server yet';
    const isOpen = permit_status === 'approved';
    return isOpen ? `${notice}. It uploads automatically. After that, you can’t close it here` : notice;
  }

  protected readonly end = action(
    (permit: OfflinePermitRecord, status: EndedStatus) =>
      this.offline.endPermit(permit, status).finally(() => this.lists().reload()),
    { overlay: false },
  );

  protected async view(permit: OfflinePermitRecord): Promise<void> {
    this.offline.setActivePermit(permit);
    const { data, list } = this.wizard.definition();
    await this.wizard.open(data[0].path, {
      isUpdate: true,
      isReadonly: true,
      redirectTo: `tabs-offline/${list.path}`,
      redirectData: JSON.stringify({ tab: permit.permit_status }),
    });
  }
}
