import { Injectable, computed, inject, signal, untracked } from '@angular/core';
import { ApiHttpService } from '../core/api/api-http.service';
import { UserError } from '../core/api/failure';
import { isDeclarationExpired } from '../core/dates';
import { CameraService, type PictureSize } from '../core/device/camera.service';
import { DataFolderService } from '../core/device/data-folder.service';
import { SteadyClockService } from '../core/device/steady-clock.service';
import { DurableStoreService } from '../core/device/durable-store.service';
import { StoreService } from '../core/device/store.service';
import { FormDraftsService } from '../core/session/form-drafts.service';
import { ToastsService } from '../core/ui/toasts.service';
import {
  type EndedStatus,
  type OfflineConfinedSpacePermit,
  type OfflineHighRiskPermit,
  type OfflineKind,
  type OfflinePermitOf,
  type OfflinePermitRecord,
  type OfflineSections,
  confinedSpacePermit,
  highRiskPermit,
  kindOf,
  withSections,
} from './offline-permit';
import { StoredPermitsService } from './stored-permits.service';
import { UploadNewsService } from './upload-news.service';

const DRAFTS = 'offline-drafts';

/** The permits in preparation, one of each kind, and the id of the permit that the steps show. */
interface Drafts {
  cs?: OfflineConfinedSpacePermit;
  hr?: OfflineHighRiskPermit;
  active?: string;
  /** When each step of them was done last, by its path. */
  doneAt?: Record<string, number>;
}

/** An entry of a list that steps offer. All but tenants belong to one. */
interface OfflineChoice {
  _id: string;
  name: string;
  tenant_id?: string;
}

interface OfflineDivision extends OfflineChoice {
  /** The regions of an issuer. */
  division_values: { _id: string; name: string }[];
}

/** Where these lists come from, by the keys under which the phone keeps them, in loading order. */
const LISTS = {
  tenants: 'tenants/public',
  'adminstrative-divisions': 'administrative-division/public',
  divisions: 'divisions/public',
  contractors: 'contractors/public',
};
type ListKey = keyof typeof LISTS;

/**
 * What every phone has that was online once: offline work begins with them. A list that a later version adds is none of
 * them: who has to end a permit may have no network to fetch it. Only the step that offers it waits for it.
 */
const FIRST_LISTS: ListKey[] = ['tenants', 'adminstrative-divisions', 'divisions', 'contractors'];

/**
 * Work without a connection: the permit that the steps fill, the permits that wait on the phone, their photos, and the
 * lists that the steps offer. Its screens open after `ready`.
 */
@Injectable({ providedIn: 'root' })
export class OfflinePermitService {
  private readonly api = inject(ApiHttpService);
  private readonly camera = inject(CameraService);
  private readonly clock = inject(SteadyClockService);
  private readonly folder = inject(DataFolderService);
  private readonly news = inject(UploadNewsService);
  private readonly records = inject(DurableStoreService);
  private readonly store = inject(StoreService);
  private readonly stored = inject(StoredPermitsService);
  private readonly toasts = inject(ToastsService);
  private readonly unsent = inject(FormDraftsService);
  private readonly drafts = signal<Drafts>({});
  /** A stored permit that is looked at. */
  private readonly seen = signal<OfflinePermitRecord | undefined>(undefined);

  private opening?: Promise<boolean>;

  /** The permit that the steps show: the one in preparation, or a stored one that is looked at. */
  readonly activePermit = computed(() => {
    const { active } = this.drafts();
    return [this.draft(), this.seen()].find((permit) => permit && permit._id === active);
  });
  /** How screens name it, once it has a name. */
  readonly name = computed(
    () => this.activePermit()?.permit_forms.permit_form_project_details?.project_title,
  );
  private readonly draft = computed(() => {
    const { cs, hr, active } = this.drafts();
    return [cs, hr].find((draft) => draft && draft._id === active);
  });

  /**
   * Whether it is known what an earlier run left: its drafts outlive a page that is dropped while the camera is open. Where
   * the phone can't read them it says so, and whoever asks next tries again.
   */
  get ready(): Promise<boolean> {
    this.opening ??= Promise.all([this.readDrafts(), this.folder.open().catch(() => undefined)]).then(
      () => true,
      (thrown) => {
        this.opening = undefined;
        void this.toasts.failure(thrown);
        return false;
      },
    );
    return this.opening;
  }

  /** The same for a step of one kind; nothing where a permit of the other kind is shown, or none. */
  active<Kind extends OfflineKind>(kind: Kind): OfflinePermitOf<Kind> | undefined {
    const permit = this.activePermit();
    return permit && kindOf(permit) === kind ? (permit as OfflinePermitOf<Kind>) : undefined;
  }

  /** What is in preparation, also while another permit is shown. The next one of its kind takes its place. */
  draftOf(kind: OfflineKind): OfflinePermitRecord | undefined {
    return this.drafts()[kind];
  }

  prepareCsPermit(): void {
    void this.keepDraft(confinedSpacePermit(Date.now()));
  }

  prepareHrPermit(isNearHighVoltage = false): void {
    void this.keepDraft(highRiskPermit(Date.now(), isNearHighVoltage));
  }

  /** Shows a stored permit, or goes on with one in preparation. */
  setActivePermit(permit: OfflinePermitRecord | undefined): void {
    this.seen.set(permit);
    void this.keep({ ...untracked(this.drafts), active: permit?._id });
  }

  /**
   * A step is done: puts its sections into the permit in preparation, each as a whole and wherever in the record it stands.
   * What was declared on the steps that it `voids` is declared anew. Resolves to whether the phone has kept it.
   */
  change(sections: OfflineSections, step: string, voids: string[] = []): Promise<boolean> {
    const draft = untracked(this.draft);
    if (!draft) throw new Error('There is no unfinished permit');
    const { doneAt } = untracked(this.drafts);
    const voided = Object.fromEntries(voids.map((path) => [path, 0]));
    for (const path of voids) this.unsent.remove(this.unsent.storageKey(path, draft._id, true));
    return this.keepDraft(withSections(draft, sections), { ...doneAt, ...voided, [step]: this.clock.mark() });
  }

  /**
   * Whether the declarations on a step of this permit have expired. In a stored permit they stand.
   */
  isOutdated({ _id }: OfflinePermitRecord, step: string): boolean {
    const { cs, hr, doneAt } = this.drafts();
    const isDraft = [cs, hr].some((draft) => draft?._id === _id);
    return isDraft && this.unsent.isExpired(doneAt?.[step] ?? 0);
  }

  /** With these sections the permit in preparation is done, and waits for a connection from now on. */
  async savePermitToLocalStorage(sections: OfflineSections): Promise<void> {
    const draft = untracked(this.draft);
    if (!draft) return;
    await this.stored.add(withSections(draft, sections));
    void this.keep({ ...untracked(this.drafts), [kindOf(draft)]: undefined, active: undefined });
  }

  /** Oldest first. */
  async getPermitsFromLocalStorage(kind?: OfflineKind): Promise<OfflinePermitRecord[]> {
    return (await this.stored.read()).filter((permit) => !kind || kindOf(permit) === kind);
  }

  /** Ends a stored permit with a photo of its site; if the server has it as open already, he learns whom to tell. */
  async endPermit(permit: OfflinePermitRecord, permit_status: EndedStatus): Promise<void> {
    const isInTime = await this.stored.end(permit._id, permit_status, () => this.takePicture());
    if (!isInTime) await this.news.endedLate({ ...permit, permit_status });
  }

  /** Gives the photo's address in the app's data folder, where it stays. */
  async takePicture(size: PictureSize = 'square'): Promise<string> {
    return this.folder.keep(await this.camera.takePhoto(size));
  }

  /** The same with a picture from the phone's library. */
  async choosePicture(size: PictureSize = 'square'): Promise<string> {
    return this.folder.keep(await this.camera.choosePhoto(size));
  }

  /** What can't be fetched, or has no room, holds up no other list, and stays as it was. */
  async loadSettings(): Promise<void> {
    for (const [key, endpoint] of Object.entries(LISTS)) {
      const list = await this.api
        .get<unknown[] | null>(endpoint, { outlivesSession: true })
        .catch(() => undefined);
      if (list?.length) await this.store.set(key, list).catch(() => undefined);
    }
  }

  async checkSettingsLoaded(): Promise<boolean> {
    const lists = await Promise.all(FIRST_LISTS.map((key) => this.store.get<unknown[]>(key)));
    return lists.every((list) => list?.length);
  }

  getContractors(tenantId?: string): Promise<OfflineChoice[]> {
    return this.list('contractors', tenantId);
  }

  getAdminstrativeDivisions(tenantId?: string): Promise<OfflineChoice[]> {
    return this.list('adminstrative-divisions', tenantId);
  }

  getDivistions(tenantId?: string): Promise<OfflineDivision[]> {
    return this.list<OfflineDivision>('divisions', tenantId);
  }

  private async list<Entry extends OfflineChoice>(key: ListKey, tenantId?: string): Promise<Entry[]> {
    const entries = await this.store.get<Entry[]>(key);
    if (!entries?.length)
      throw new UserError("Some choices aren't on this phone yet. Connect to a network once to load them.");
    return entries.filter(({ tenant_id }) => !tenantId || tenant_id === tenantId);
  }

  private keepDraft(draft: OfflinePermitRecord, doneAt = untracked(this.drafts).doneAt): Promise<boolean> {
    return this.keep({ ...untracked(this.drafts), [kindOf(draft)]: draft, active: draft._id, doneAt });
  }

  /** What was entered for a draft goes with it, and not before. */
  private async keep(drafts: Drafts): Promise<boolean> {
    const { cs, hr } = untracked(this.drafts);
    for (const draft of [cs, hr]) {
      if (draft && ![drafts.cs?._id, drafts.hr?._id].includes(draft._id)) this.unsent.removeAll(draft._id);
    }
    this.drafts.set(drafts);
    const latest = () => this.records.set(DRAFTS, untracked(this.drafts));
    const isKept = await this.unsent.persist(DRAFTS, latest);
    if (!isKept) void this.toasts.notKept();
    return isKept;
  }

  private async readDrafts(): Promise<void> {
    const [drafts, permits] = await Promise.all([this.records.get<Drafts>(DRAFTS), this.stored.readAll()]);
    const isStored = (draft?: OfflinePermitRecord) => permits.some(({ _id }) => _id === draft?._id);
    if (!drafts) return;
    const { cs, hr, active, doneAt = {} } = drafts;
    // Where the phone's clock was put right since, what was done yesterday may bear today's date.
    for (const [step, at] of Object.entries(doneAt)) {
      if (isDeclarationExpired(Date.now() - (await this.clock.age(at)))) doneAt[step] = 0;
    }
    this.seen.set(permits.find(({ _id }) => _id === active));
    // One that was stored just before the page went is no draft any more: it would be made twice.
    void this.keep({ ...drafts, cs: isStored(cs) ? undefined : cs, hr: isStored(hr) ? undefined : hr });
  }
}
