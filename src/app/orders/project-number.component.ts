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

const FEWEST_LETTERS = 4;

/**
 * The project's category and its order number, found among the contractor's or typed where no system knows it: give it
 * the `[(choice)]`. The contractor is the signed-in user's own, unless the screen asks for one: then it gives the
 * `contractor`, null until it is known, and places its field inside. A copied choice keeps its category `locked`.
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
  /** The choice with its vendor once it is complete, else nothing. */
  readonly project = output<ProjectNumber | undefined>();

  protected readonly label = ORDER_NUMBER;
  protected readonly MANUAL = MANUAL;
  protected readonly categoryName = categoryName;

  protected readonly categories = loadable(
    () => true,
    async () => this.dalvo.getProjectNumberCategory(tenantOf(await this.user())),
  );
  /** A copied one may not be offered any more. */
  protected readonly category = computed(() => {
    const { category } = this.choice();
    return this.categories.value()?.includes(category) ? category : '';
  });
  protected readonly number = computed(() => (this.category() ? this.choice().number : ''));
  /** What is typed to find a number goes with the category and the contractor. */
  protected readonly search = linkedSignal(() => {
    this.category();
    this.contractor();
    return '';
  });

  protected readonly vendor = loadable(
    () => {
      const question = { category: this.category(), contractor: this.contractor() };
      return question.category && question.contractor !== null ? question : undefined;
    },
    async ({ category, contractor }) =>
      vendorOf(contractor ?? (category === MANUAL ? undefined : await this.ownContractor()), category),
  );

  constructor() {
    effect(() => {
      const [category, number, vendor] = [this.category(), this.number(), this.vendor.value()];
      this.project.emit(number && vendor ? { category, vendor, number } : undefined);
    });
    // Another contractor has other numbers.
    let known: string | undefined;
    effect(() => {
      const contractor = this.contractor()?._id;
      if (known && contractor !== known) this.enter('');
      known = contractor;
    });
  }

  /** Nobody touches what was copied: what it lacks is told at once. */
  protected lacksCopied(value: string): boolean {
    return this.locked() && !!this.categories.value() && !value;
  }

  protected enter(number: string): void {
    this.choice.update((choice) => ({ ...choice, number }));
  }

  protected readonly find = action(
    async (text: string) => {
      if (text.length < FEWEST_LETTERS)
        throw new UserError(`Please enter at least ${FEWEST_LETTERS} letters`);
      const { vendor_number } = this.vendor.value()!;
      const found = await this.overlays.during(() =>
        this.dalvo.searchLorNumber(this.category(), text, vendor_number),
      );
      const chosen = await this.dialogs.choose('Select Project Number', found, ({ order_number }) => ({
        title: order_number,
      }));
      if (!chosen) throw new UserError('No item selected');
      this.enter(chosen.order_number);
    },
    { overlay: false },
  );

  /** The host company's own staff have none. */
  private async ownContractor(): Promise<Contractor | undefined> {
    const { contractor_id } = await this.user();
    return contractor_id ? this.dalvo.getDefaultContractor(contractor_id) : undefined;
  }

  private async user() {
    return (await this.auth.getCurrentUser())!.user;
  }
}
