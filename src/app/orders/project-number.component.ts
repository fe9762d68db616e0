import { Component, computed, effect, inject, input, linkedSignal, model, output } from '@angular/core';
import { UserError } from '../core/api/failure';
import { AuthService } from '../core/session/auth.service';
import { tenantOf } from '../core/session/sign-in-record';
import { action } from '../core/ui/action';
import { DialogsService } from '../core/ui/dialogs.service';
import { loadable } from '../core/ui/loadable';
import { OverlayService } from '../core/ui/overlay.service';
import { RetryComponent } from '../core/ui/retry.component';
import { SearchFieldComponent } from '../core/ui/search-field.component';
import { InputTrimDirective } from '../core/ui/trim.directive';
import { type Contractor, DalvoService } from './dalvo.service';
import {
  MANUAL,
  ORDER_NUMBER,
  type ProjectChoice,
  type ProjectNumber,
  categoryName,
  vendorOf,
} from './project-number';

const MIN_LETTERS = 4;

/**
 * Lets the user choose a project's category and its order number, which is searched among the contractor's, or typed if no
 * registration system has it. Bind `[(choice)]`. The contractor is the signed-in user's own, unless the screen asks for one:
 * then the screen sets `contractor` (null until it has loaded) and puts the field for it inside. `locked` fixes the category of
 * a copied choice.
 */
@Component({
  selector: 'app-project-number',
  imports: [InputTrimDirective, RetryComponent, SearchFieldComponent],
  templateUrl: './project-number.component.html',
  styles: `
    :host {
      display: grid;
      gap: 12px;
    }
  `,
})
export class ProjectNumberComponent {
  private readonly auth = inject(AuthService);
  private readonly dalvo = inject(DalvoService);
  private readonly dialogs = inject(DialogsService);
  private readonly overlays = inject(OverlayService);
  readonly contractor = input<Contractor | null>();
  readonly choice = model<ProjectChoice>({ category: '', number: '' });
  readonly locked = input(false);
  /** Emits the choice with its vendor once it is complete, otherwise undefined. */
  readonly project = output<ProjectNumber | undefined>();

  protected readonly label = ORDER_NUMBER;
  protected readonly MANUAL = MANUAL;
  protected readonly categoryName = categoryName;

  protected readonly categories = loadable(
    () => true,
    async () => this.dalvo.getProjectNumberCategory(tenantOf(await this.user())),
  );
  /** The category of a copied choice may no longer be offered. */
  protected readonly category = computed(() => {
    const { category } = this.choice();
    return this.categories.value()?.includes(category) ? category : '';
  });
  protected readonly number = computed(() => (this.category() ? this.choice().number : ''));
  /** The search text. It is cleared when the category or the contractor changes. */
  protected readonly search = linkedSignal(() => {
    this.category();
    this.contractor();
    return '';
  });

  protected readonly vendor = loadable(
    () => {
      const params = { category: this.category(), contractor: this.contractor() };
      return params.category && params.contractor !== null ? params : undefined;
    },
    async ({ category, contractor }) =>
      vendorOf(contractor ?? (category === MANUAL ? undefined : await this.ownContractor()), category),
  );

  constructor() {
    effect(() => {
      const [category, number, vendor] = [this.category(), this.number(), this.vendor.value()];
      this.project.emit(number && vendor ? { category, vendor, number } : undefined);
    });
    // Another contractor has other order numbers, so the chosen one is cleared.
    let previous: string | undefined;
    effect(() => {
      const contractor = this.contractor()?._id;
      if (previous && contractor !== previous) this.setNumber('');
      previous = contractor;
    });
  }

  /** Whether a part of a copied choice is missing. That is shown at once, because the user may never touch the field. */
  protected lacksCopied(value: string): boolean {
    return this.locked() && !!this.categories.value() && !value;
  }

  protected setNumber(number: string): void {
    this.choice.update((choice) => ({ ...choice, number }));
  }

  protected readonly find = action(
    async (text: string) => {
      if (text.length < MIN_LETTERS) throw new UserError(`Please enter at least ${MIN_LETTERS} letters`);
      const { vendor_number } = this.vendor.value()!;
      const found = await this.overlays.during(() =>
        this.dalvo.searchLorNumber(this.category(), text, vendor_number),
      );
      const chosen = await this.dialogs.choose('Select Project Number', found, ({ order_number }) => ({
        title: order_number,
      }));
      if (!chosen) throw new UserError('No item selected');
      this.setNumber(chosen.order_number);
    },
    { overlay: false },
  );

  /** The host company's own staff have no contractor. */
  private async ownContractor(): Promise<Contractor | undefined> {
    const { contractor_id } = await this.user();
    return contractor_id ? this.dalvo.getDefaultContractor(contractor_id) : undefined;
  }

  private async user() {
    return (await this.auth.getCurrentUser())!.user;
  }
}
