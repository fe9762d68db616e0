import {
  EnvironmentInjector,
  Injectable,
  type InputSignalWithTransform,
  type Type,
  createEnvironmentInjector,
  inject,
} from '@angular/core';
import type { ModalOptions } from '@ionic/angular';
import { ModalController } from '@ionic/angular/modal-controller';
import { provideIonicAngular } from '@ionic/angular/provide';
import { FocusService } from './focus.service';
import { ListPickerComponent, type PickerRow } from './list-picker.component';
import { PhotoViewerComponent } from './photo-viewer.component';

type Given<Member> = Member extends InputSignalWithTransform<infer _, infer Value> ? Value : never;

/** The inputs of a component, by name. */
type InputsOf<Component> = {
  [Name in keyof Component as Given<Component[Name]> extends never ? never : Name]?: Given<Component[Name]>;
};

const LEFT = 'left';

/** Opens components as dialogs above the screen. */
@Injectable({ providedIn: 'root' })
export class DialogsService {
  /** Ionic's providers stand here because the first screen does without them. */
  private readonly modals = createEnvironmentInjector(
    [provideIonicAngular({ useSetInputAPI: true })],
    inject(EnvironmentInjector),
  ).get(ModalController);
  private readonly focus = inject(FocusService);
  private readonly opening = new Set<Type<unknown>>();
  /** The open dialogs, the uppermost one last. Those that are closing aren't among them any more. */
  private readonly opened: HTMLIonModalElement[] = [];

  /**
   * Resolves to what the dialog was closed with; to nothing when it was merely dismissed. Where something is entered, a
   * stray press beside it must not cost it (`isEntered`): such a dialog has buttons of its own.
   */
  async open<Component, Result = void>(
    component: Type<Component>,
    inputs?: InputsOf<Component>,
    cssClass?: string,
    isEntered = !cssClass,
  ): Promise<Result | undefined> {
    // A second tap, before the dialog covers what was tapped.
    if (this.opening.has(component)) return undefined;
    this.opening.add(component);
    const giveFocusBack = this.focus.remember();
    const { closed } = await this.present<Result>({
      component,
      componentProps: inputs,
      cssClass,
      backdropDismiss: !isEntered,
    }).finally(() => this.opening.delete(component));
    const { data, role } = await closed;
    // The screen that opened it is about to go, and must not take it for cancelled.
    if (role === LEFT) return new Promise(() => undefined);
    giveFocusBack();
    return data;
  }

  /** For the dialog itself: closes it and hands its result back. */
  async close(result?: unknown): Promise<void> {
    await this.opened.pop()?.dismiss(result);
  }

  /** For whoever has to leave the screen below: whatever lies above it goes, and nothing comes of it. */
  async closeAll(): Promise<void> {
    while (this.opened.length) await this.opened.pop()!.dismiss(undefined, LEFT);
  }

  /** Lets the user choose one of the entries that a search found; resolves to that very entry, or to nothing. */
  choose<Entry>(
    heading: string,
    entries: Entry[],
    row: (entry: Entry) => PickerRow,
  ): Promise<Entry | undefined> {
    const see = (photo: string) => this.popupImage(photo);
    return this.open(ListPickerComponent<Entry>, { heading, entries, row, see });
  }

  /** Shows a photo. With `choices`, what else can be done with it, resolves to the one that was pressed. */
  popupImage(address: string, name = '', choices: string[] = []): Promise<string | undefined> {
    return this.open(PhotoViewerComponent, { address, name, choices }, 'small-dialog');
  }

  private async present<Result>(options: ModalOptions) {
    const modal = await this.modals.create(options);
    modal.addEventListener('ionModalWillPresent', () => name(modal), { once: true });
    this.opened.push(modal);
    // Also if the user taps beside it.
    modal.addEventListener('ionModalWillDismiss', () => this.forget(modal), { once: true });
    // The user may close it while it still slides in.
    const closed = modal.onDidDismiss<Result>();
    await modal.present();
    return { closed };
  }

  private forget(modal: HTMLIonModalElement): void {
    const place = this.opened.indexOf(modal);
    if (place >= 0) this.opened.splice(place, 1);
  }
}

/** For who can't see it, a dialog is called what it shows first: its heading, or a photo. */
function name(modal: HTMLIonModalElement): void {
  const first = modal.querySelector('h1, .title, img');
  const dialog = modal.shadowRoot?.querySelector('[role="dialog"]');
  if (dialog) dialog.ariaLabel = first?.getAttribute('alt') ?? first?.textContent?.trim() ?? null;
}
