import { Component, booleanAttribute, computed, inject, input } from '@angular/core';
import { FormField, disabled, form, required } from '@angular/forms/signals';
import { action } from '../core/ui/action';
import { entries } from '../core/ui/entries';
import { OpenRecord } from './open-record';
import type { Section } from './section';

type Choice = '' | 'approved' | 'rejected';

interface Entered {
  choice: Choice;
  comment: string;
  /** What was said with the last try. */
  sent: string;
}

/**
 * Where somebody lets what is on screen go on, or rejects it with a reason. What has to be met first is put inside;
 * `unmet` says what of it still lacks. A choice holds for what he has seen; his words stay.
 */
@Component({
  selector: 'app-decision',
  imports: [FormField],
  templateUrl: './decision.component.html',
  styleUrl: './decision.component.css',
  host: { '[class.in-sight]': 'inSight()' },
})
export class DecisionComponent {
  private readonly open = inject(OpenRecord);

  readonly heading = input.required<string>();
  /** Takes the heading's place once the permit is to go on: what is declared by that. */
  readonly statement = input('');
  readonly approval = input.required<string>();
  readonly rejection = input.required<string>();
  readonly reasonNeeded = input('A rejection needs a comment');
  readonly unmet = input('');
  /** What was chosen already: it is only shown. */
  readonly decided = input<Choice>('');
  /** Below a long record: the two answers stay in sight however far one scrolls. */
  readonly inSight = input(false, { transform: booleanAttribute });
  /** What the record says: who decides learns what of it has changed meanwhile. */
  readonly tell = input<(record: never) => Section[]>(() => []);
  /** Resolves when the server has accepted the decision and the next screen stands. */
  readonly send = input.required<(id: string, approved: boolean, comment: string) => Promise<void>>();

  protected readonly entered = entries({
    form: 'decision',
    record: this.open.id()!,
    begin: (): Entered => ({ choice: this.decided(), comment: '', sent: '' }),
    state: this.open.content,
    anew: ({ comment, sent }) => ({
      choice: this.decided(),
      comment: comment === sent && this.isSaid(comment) ? '' : comment,
      sent,
    }),
  });
  protected readonly decision = form(this.entered, (decision) => {
    disabled(decision, () => !!this.decided());
    required(decision.choice);
    required(decision.comment, { when: ({ valueOf }) => valueOf(decision.choice) === 'rejected' });
  });

  protected readonly missing = computed(() => {
    const { choice, comment } = this.entered();
    if (this.decided()) return 'This is decided already';
    if (!choice) return 'Choose one of the two';
    if (choice === 'rejected') return comment ? '' : this.reasonNeeded();
    return this.unmet();
  });

  /** The record holds it: he said it with an earlier decision, whose answer got lost. */
  private isSaid(comment: string): boolean {
    return JSON.stringify(this.open.present).includes(JSON.stringify(comment));
  }

  protected readonly submit = action(async () => {
    const { choice, comment } = this.entered();
    const decide = () => {
      this.entered.enter({ sent: comment });
      return this.send()(this.open.id()!, choice === 'approved', comment);
    };
    await this.open.asSeen(decide, { tell: this.tell() as (record: unknown) => Section[] });
    this.entered.sent();
  });
}
