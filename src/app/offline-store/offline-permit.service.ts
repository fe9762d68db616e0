import { Injectable, computed, inject, signal, untracked } from '@angular/core';
import { ApiHttpService } from '../core/api/api-http.service';
import { UserError } from '../core/api/failure';
import { isDeclarationExpired } from '../core/dates';
import { CameraService, type PictureSize } from '../core/device/camera.service';
import { DataFolderService } from '../core/device/data-folder.service';
import { MinuteClockService } from '../core/device/minute-clock.service';
import { RetriedWritesService } from '../core/device/retried-writes.service';
import { SteadyClockService } from '../core/device/steady-clock.service';
import { DurableStoreService } from '../core/device/durable-store.service';
import { StoreService } from '../core/device/store.service';
import { FormDraftsService } from '../core/session/form-drafts.service';
import { ToastsService } from '../core/ui/toasts.service';
import {
  type EndedStatus,
  type Faces,
  type OfflineConfinedSpacePermit,
  type OfflineHighRiskPermit,
  type OfflineKind,
  type OfflinePermitOf,
  type OfflinePermitRecord,
  type OfflineSections,
  confinedSpacePermit,
  facesIn,
  highRiskPermit,
  kindOf,
  withSections,
} from './offline-permit';
import { PermitUploadService } from './permit-upload.service';
import { StoredPermitsService } from './stored-permits.service';
import { UploadNoticesService } from './upload-notices.service';

const DRAFTS = 'offline-drafts';

/** The permits in preparation, at most one of each kind, and the id of the permit that the steps show. */
interface Drafts {
  cs?: OfflineConfinedSpacePermit;
  hr?: OfflineHighRiskPermit;
  active?: string;
  /** When the oldest declaration on each completed step was made, by the step's path; 0 if all have to be made again. */
  doneAt?: Record<string, number>;
  /**
   * Whom the photos of faces show, by the permit's id: the person as entered when the photo was taken, or as corrected when the
   * step was completed.
   */
  faces?: Record<string, Faces>;
}

/** An entry of a reference list. All but tenants belong to a tenant. */
interface OfflineChoice {
  _id: string;
  name: string;
  tenant_id?: string;
}

interface OfflineDivision extends OfflineChoice {
  /** The division's regions. */
  division_values: { _id: string; name: string }[];
}

/** The endpoints of the reference lists, by the keys under which the phone stores them, in loading order. */
const LISTS = {
  tenants: 'tenants/public',
  'adminstrative-divisions': 'administrative-division/public',
  divisions: 'divisions/public',
  contractors: 'contractors/public',
};
type ListKey = keyof typeof LISTS;

/**
 * The lists that offline work needs from the start; every phone that has been online once has them. Don't add new lists here: a
 * user without a network must still be able to end permits after an update. Only the step that offers a new list waits for it.
 */
const REQUIRED_LISTS: ListKey[] = ['tenants', 'adminstrative-divisions', 'divisions', 'contractors'];

/**
 * Work without a connection: the permit in preparation, the permits stored on the phone, their photos, and the reference lists.
 * The offline screens open after `ready`.
 */
@Injectable({ providedIn: 'root' })
export class OfflinePermitService {
  private readonly api = inject(ApiHttpService);
  private readonly camera = inject(CameraService);
  private readonly clock = inject(SteadyClockService);
  private readonly folder = inject(DataFolderService);
  private readonly minuteClock = inject(MinuteClockService);
  private readonly notices = inject(UploadNoticesService);
  private readonly records = inject(DurableStoreService);
  private readonly store = inject(StoreService);
  private readonly stored = inject(StoredPermitsService);
  private readonly toasts = inject(ToastsService);
  private readonly formDrafts = inject(FormDraftsService);
  private readonly uploads = inject(PermitUploadService);
  private readonly writes = inject(RetriedWritesService);
  private readonly inPreparation = signal<Drafts>({});
  /** The stored permit that the user is viewing. */
  private readonly viewed = signal<OfflinePermitRecord | undefined>(undefined);

  private opening?: Promise<boolean>;

  /** The permit that the steps show: the one in preparation, or the stored one that the user is viewing. */
  readonly activePermit = computed(() => {
    const { active } = this.inPreparation();
    return [this.draft(), this.viewed()].find((permit) => permit && permit._id === active);
  });
  /** The title of that permit, once it is entered. */
  readonly name = computed(
    () => this.activePermit()?.permit_forms.permit_form_project_details?.project_title,
  );
  private readonly draft = computed(() => {
    const { cs, hr, active } = this.inPreparation();
    return [cs, hr].find((draft) => draft && draft._id === active);
  });
  /** Whom the photos in the permit in preparation show. */
  readonly faces = computed<Faces>(() => this.inPreparation().faces?.[this.draft()?._id ?? ''] ?? {});

  /**
   * Loads the drafts of the previous run: Android may close the app while the camera is open. Resolves to false, and shows an
   * error, if the phone can't read them; the next call tries again.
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

  /** `activePermit`, if it is of this kind. */
  active<Kind extends OfflineKind>(kind: Kind): OfflinePermitOf<Kind> | undefined {
    const permit = this.activePermit();
    return permit && kindOf(permit) === kind ? (permit as OfflinePermitOf<Kind>) : undefined;
  }

  /** The permit in preparation, also while another one is shown. Preparing a new one of the same kind replaces it. */
  draftOf(kind: OfflineKind): OfflinePermitRecord | undefined {
    return this.inPreparation()[kind];
  }

  prepareCsPermit(): void {
    void this.saveDraft(confinedSpacePermit(Date.now()));
  }

  prepareHrPermit(isNearHighVoltage = false): void {
    void this.saveDraft(highRiskPermit(Date.now(), isNearHighVoltage));
  }

  /** Opens a stored permit, or the one in preparation. */
  setActivePermit(permit: OfflinePermitRecord | undefined): void {
    this.viewed.set(permit);
    void this.saveDrafts({ ...untracked(this.inPreparation), active: permit?._id });
  }

  /**
   * Completes a step: writes its sections into the permit in preparation, each as a whole. The declarations on the steps in
   * `voids` have to be made again. `declaredAt` is the time of the oldest declaration on this step. Resolves to false if the
   * phone could not store it.
   */
  change(
    sections: OfflineSections,
    step: string,
    voids: string[] = [],
    declaredAt = Date.now(),
  ): Promise<boolean> {
    const draft = untracked(this.draft);
    if (!draft) throw new Error('There is no unfinished permit');
    const { doneAt } = untracked(this.inPreparation);
    const voided = Object.fromEntries(voids.map((path) => [path, 0]));
    for (const path of voids) this.formDrafts.remove(this.formDrafts.storageKey(path, draft._id, true));
    const done = { ...doneAt, ...voided, [step]: this.clock.mark(declaredAt) };
    return this.saveDraft(withSections(draft, sections), done);
  }

  /**
   * When the oldest declaration on a step was made: in the step's own draft, or else in the permit. Expired ones have been removed
   * from the form, so what is declared there counts from now.
   */
  declaredAt({ _id }: OfflinePermitRecord, step: string): number {
    const entered = this.formDrafts.read(this.formDrafts.storageKey(step, _id, true));
    const declaredAt = (entered ? entered.declaredAt : this.inPreparation().doneAt?.[step]) ?? 0;
    return this.minuteClock.isExpired(declaredAt) ? Date.now() : declaredAt;
  }

  /** Notes whom a photo in the permit in preparation shows, unless that is known. It is never sent. */
  noteFace(photo: string, person: Faces[string]): void {
    const draft = untracked(this.draft);
    const faces = untracked(this.faces);
    if (!draft || faces[photo]) return;
    const drafts = untracked(this.inPreparation);
    const noted = { ...drafts.faces, [draft._id]: { ...faces, [photo]: person } };
    void this.saveDrafts({ ...drafts, faces: noted });
  }

  /** Whether the declarations on a step of this permit have expired. Those of a stored permit don't. */
  isOutdated({ _id }: OfflinePermitRecord, step: string): boolean {
    const { cs, hr, doneAt } = this.inPreparation();
    const isDraft = [cs, hr].some((draft) => draft?._id === _id);
    return isDraft && this.minuteClock.isExpired(doneAt?.[step] ?? 0);
  }

  /** Completes the permit in preparation with these sections, and stores it for the upload. */
  async savePermitToLocalStorage(sections: OfflineSections): Promise<void> {
    const draft = untracked(this.draft);
    if (!draft) return;
    await this.stored.add(withSections(draft, sections));
    void this.saveDrafts({ ...untracked(this.inPreparation), [kindOf(draft)]: undefined, active: undefined });
  }

  /** Oldest first. */
  async getPermitsFromLocalStorage(kind?: OfflineKind): Promise<OfflinePermitRecord[]> {
    return (await this.stored.read()).filter((permit) => !kind || kindOf(permit) === kind);
  }

  /**
   * Ends a stored permit with a photo of the site, and starts its upload. If the server already has it as open, the user is told
   * to contact the Permit Issuer.
   */
  async endPermit(permit: OfflinePermitRecord, permit_status: EndedStatus): Promise<void> {
    const isInTime = await this.stored.end(permit._id, permit_status, () => this.takePicture());
    if (!isInTime) return this.notices.endedLate({ ...permit, permit_status });
    // The list shows errors with the permit.
    this.uploads.uploadEndedPermit(permit._id).catch(() => undefined);
  }

  /** Returns the photo's address in the app's data folder, where it stays. */
  async takePicture(size: PictureSize = 'square'): Promise<string> {
    return this.folder.keep(await this.camera.takePhoto(size));
  }

  /** Like `takePicture`, with a picture from the phone's library. */
  async choosePicture(size: PictureSize = 'square'): Promise<string> {
    return this.folder.keep(await this.camera.choosePhoto(size));
  }

  /** Refreshes the reference lists. One that can't be loaded or stored keeps its old entries, and the others are still loaded. */
  async loadSettings(): Promise<void> {
    for (const [key, endpoint] of Object.entries(LISTS)) {
      const list = await this.api
        .get<unknown[] | null>(endpoint, { outlivesSession: true })
        .catch(() => undefined);
      if (list?.length) await this.store.set(key, list).catch(() => undefined);
    }
  }

  async checkSettingsLoaded(): Promise<boolean> {
    const lists = await Promise.all(REQUIRED_LISTS.map((key) => this.store.get<unknown[]>(key)));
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

  private saveDraft(
    draft: OfflinePermitRecord,
    doneAt = untracked(this.inPreparation).doneAt,
  ): Promise<boolean> {
    return this.saveDrafts({
      ...untracked(this.inPreparation),
      [kindOf(draft)]: draft,
      active: draft._id,
      doneAt,
    });
  }

  /** Stores the permits in preparation. The form drafts of a permit are deleted together with it, not earlier. */
  private async saveDrafts(drafts: Drafts): Promise<boolean> {
    const { cs, hr } = untracked(this.inPreparation);
    for (const draft of [cs, hr]) {
      if (draft && ![drafts.cs?._id, drafts.hr?._id].includes(draft._id))
        this.formDrafts.removeAll(draft._id);
    }
    const permits = [drafts.cs, drafts.hr].filter((draft) => !!draft);
    const faces = permits.map((permit) => [
      permit._id,
      { ...drafts.faces?.[permit._id], ...facesIn(permit) },
    ]);
    this.inPreparation.set({ ...drafts, faces: Object.fromEntries(faces) });
    const write = () => this.records.set(DRAFTS, untracked(this.inPreparation));
    const isKept = await this.writes.persist(DRAFTS, write);
    if (!isKept) void this.toasts.notStored();
    return isKept;
  }

  private async readDrafts(): Promise<void> {
    const [drafts, permits] = await Promise.all([this.records.get<Drafts>(DRAFTS), this.stored.readAll()]);
    const isStored = (draft?: OfflinePermitRecord) => permits.some(({ _id }) => _id === draft?._id);
    if (!drafts) return;
    const { cs, hr, active, doneAt = {} } = drafts;
    // If the phone's clock was corrected since, yesterday's steps may have today's date. The steady clock knows their age.
    for (const [step, at] of Object.entries(doneAt)) {
      if (isDeclarationExpired(Date.now() - (await this.clock.age(at)))) doneAt[step] = 0;
    }
    this.viewed.set(permits.find(({ _id }) => _id === active));
    // If the app was closed right after a permit was stored, its draft is still here. Without this, it would be stored twice.
    void this.saveDrafts({ ...drafts, cs: isStored(cs) ? undefined : cs, hr: isStored(hr) ? undefined : hr });
  }
}
