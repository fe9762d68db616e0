import { Component, InjectionToken, booleanAttribute, computed, inject, input } from '@angular/core';
import { FormField, form, required } from '@angular/forms/signals';
import { Failure } from '../core/api/failure';
import { action } from '../core/ui/action';
import { entries } from '../core/ui/entries';
import { OpenPermitService } from './open-permit';

type Choice = '' | 'approved' | 'rejected';

/** What is decided on. A choice holds for the state in which it was seen. */
export interface Decided {
  id: string;
  state: unknown;
  reload(): void;
}

/** Given by a screen that decides on something else than the permit that its address names. */
export const DECIDED = new InjectionToken<Decided>('What is decided on');

const REASON_NEEDED = 'A rejection needs a comment';

/**
 * Where somebody lets what is on screen go on, or rejects it with a reason. What has to be met first is put inside;
 * `unmet` says what of it still lacks.
 */
@Component({
  selector: 'app-decision',
  imports: [FormField],
  templateUrl: './decision.component.html',
  styleUrl: './decision.component.css',
  host: { '[class.in-sight]': 'inSight()' },
})
export class DecisionComponent {
  private readonly decided = inject(DECIDED, { optional: true }) ?? decidedPermit();

  readonly heading = input.required<string>();
  /** Takes the heading's place once the permit is to go on: what is declared by that. */
  readonly statement = input('');
  readonly approval = input.required<string>();
  readonly rejection = input.required<string>();
  readonly unmet = input('');
  /** Below a long record: the two answers stay in sight however far one scrolls. */
  readonly inSight = input(false, { transform: booleanAttribute });
  /** Resolves when the server has accepted the decision and the next screen stands. */
  readonly send = input.required<(id: string, approved: boolean, comment: string) => Promise<void>>();

  protected readonly REASON_NEEDED = REASON_NEEDED;
  protected readonly entered = entries({
    form: 'decision',
    record: this.decided.id,
    stored: this.decided.state,
    begin: () => ({ choice: '' as Choice, comment: '' }),
  });
  protected readonly decision = form(this.entered, (decision) => {
    required(decision.choice);
    required(decision.comment, { when: ({ valueOf }) => valueOf(decision.choice) === 'rejected' });
  });

  protected readonly missing = computed(() => {
    const { choice, comment } = this.entered();
    if (!choice) return 'Choose one of the two';
    if (choice === 'rejected') return comment ? '' : REASON_NEEDED;
    return this.unmet();
  });

  protected readonly submit = action(
    async () => {
      const { choice, comment } = this.entered();
      await this.send()(this.decided.id, choice === 'approved', comment);
      this.entered.sent();
    },
    // A refusal may mean that it was changed meanwhile.
    { failed: (thrown) => thrown instanceof Failure && thrown.httpStatus && this.decided.reload() },
  );
}

function decidedPermit(): Decided {
  const { permit, record } = inject(OpenPermitService);
  return { id: record._id, state: record.updated_at, reload: () => permit.reload() };
}
