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

type InputValue<Member> = Member extends InputSignalWithTransform<infer _, infer Value> ? Value : never;

/** The inputs of a component, by name. */
type InputsOf<Component> = {
  [Name in keyof Component as InputValue<Component[Name]> extends never ? never : Name]?: InputValue<
    Component[Name]
  >;
};

const SCREEN_LEFT = 'left';

/** Opens components as dialogs above the screen. */
@Injectable({ providedIn: 'root' })
export class DialogsService {
  /** Ionic's providers are created here and not at the start, so that the first screen loads without them. */
  private readonly modals = createEnvironmentInjector(
    [provideIonicAngular({ useSetInputAPI: true })],
    inject(EnvironmentInjector),
  ).get(ModalController);
  private readonly focus = inject(FocusService);
  private readonly opening = new Set<Type<unknown>>();
  /** The open dialogs, the topmost last. Dialogs that are closing are no longer included. */
  private readonly opened: HTMLIonModalElement[] = [];

  /**
   * Resolves to the dialog's result, or to undefined if the user dismissed it. With `ignoresBackdrop`, a tap beside the
   * dialog doesn't close it: the user's entries would be lost.
   */
  async open<Component, Result = void>(
    component: Type<Component>,
    inputs?: InputsOf<Component>,
    cssClass?: string,
    ignoresBackdrop = !cssClass,
  ): Promise<Result | undefined> {
    // The user may tap twice before the dialog covers the button.
    if (this.opening.has(component)) return undefined;
    this.opening.add(component);
    const restoreFocus = this.focus.release();
    const { closed } = await this.present<Result>({
      component,
      componentProps: inputs,
      cssClass,
      backdropDismiss: !ignoresBackdrop,
    }).finally(() => this.opening.delete(component));
    const { data, role } = await closed;
    // The screen that opened it is being left. It must not continue as if the user had cancelled.
    if (role === SCREEN_LEFT) return new Promise(() => undefined);
    restoreFocus();
    return data;
  }

  /** Closes the topmost dialog with a result. The dialog itself calls this. */
  async close(result?: unknown): Promise<void> {
    await this.opened.pop()?.dismiss(result);
  }

  /** Closes all dialogs before the screen below them is left. Their `open()` never resolves. */
  async closeAll(): Promise<void> {
    while (this.opened.length) await this.opened.pop()!.dismiss(undefined, SCREEN_LEFT);
  }

  /** Lets the user choose one of the entries that a search found. Resolves to that entry, or to undefined. */
  choose<Entry>(
    heading: string,
    entries: Entry[],
    row: (entry: Entry) => PickerRow,
  ): Promise<Entry | undefined> {
    const see = (photo: string) => this.popupImage(photo);
    return this.open(ListPickerComponent<Entry>, { heading, entries, row, see });
  }

  /** Shows a photo. `choices` are further buttons; resolves to the one that was tapped. */
  popupImage(address: string, name = '', choices: string[] = []): Promise<string | undefined> {
    return this.open(PhotoViewerComponent, { address, name, choices }, 'small-dialog');
  }

  private async present<Result>(options: ModalOptions) {
    const modal = await this.modals.create(options);
    modal.addEventListener('ionModalWillPresent', () => name(modal), { once: true });
    this.opened.push(modal);
    // Also runs if the user taps beside the dialog.
    modal.addEventListener('ionModalWillDismiss', () => this.removeOpened(modal), { once: true });
    // The user may close the dialog while it still slides in, so this comes before `present()`.
    const closed = modal.onDidDismiss<Result>();
    await modal.present();
    return { closed };
  }

  private removeOpened(modal: HTMLIonModalElement): void {
    const index = this.opened.indexOf(modal);
    if (index >= 0) this.opened.splice(index, 1);
  }
}

/** Names a dialog for screen readers after what it shows first: its heading, or a photo. */
function name(modal: HTMLIonModalElement): void {
  const first = modal.querySelector('h1, .title, img:not([alt=""])');
  const dialog = modal.shadowRoot?.querySelector('[role="dialog"]');
  if (dialog) dialog.ariaLabel = first?.getAttribute('alt') ?? first?.textContent?.trim() ?? null;
}
