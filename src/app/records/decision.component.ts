import { Component, computed, inject, input } from '@angular/core';
import { FormField, disabled, form, required } from '@angular/forms/signals';
import { PhoneService } from '../core/device/phone.service';
import { action } from '../core/ui/action';
import { formDraft } from '../core/ui/form-draft';
import { type FormIssue, issueAt } from '../core/ui/form-issue';
import { MissingComponent } from '../core/ui/missing.component';
import { WarningsComponent } from '../core/ui/warnings.component';
import { type Submission, OpenRecord } from './open-record';

type Choice = '' | 'approved' | 'rejected';

interface Entered {
  choice: Choice;
  comment: string;
}

/**
 * Where somebody lets what is on screen go on, or rejects it with a reason. What has to be met first is put inside;
 * `unmet` says what of it still lacks. The two answers stay in sight however far one scrolls, and with them what is wrong
 * in the record, and what comes next. A choice holds for what he has seen; his words stay.
 */
@Component({
  selector: 'app-decision',
  imports: [FormField, MissingComponent, WarningsComponent],
  templateUrl: './decision.component.html',
  styleUrl: './decision.component.css',
})
export class DecisionComponent {
  private readonly open = inject(OpenRecord);
  protected readonly phone = inject(PhoneService);

  readonly heading = input.required<string>();
  /** Takes the heading's place once the permit is to go on: what is declared by that. */
  readonly statement = input('');
  readonly approval = input.required<string>();
  readonly rejection = input.required<string>();
  readonly reasonNeeded = input('A rejection needs a comment');
  readonly unmet = input<FormIssue>();
  /** What was chosen already: it is only shown. */
  readonly decided = input<Choice>('');
  readonly decide = input.required<(id: string, approved: boolean, comment: string) => Submission>();
  /** The server has accepted the decision: opens the next screen. */
  readonly leave = input.required<(approved: boolean) => unknown>();

  protected readonly entered = formDraft({
    form: 'decision',
    recordId: this.open.id()!,
    fromRecord: (): Entered => ({ choice: this.decided(), comment: '' }),
    // The record shows a decision by how it stands then: that is all he has to have seen.
    compareBy: () => undefined,
    // The screen learns a moment after the record that somebody has decided.
    dependsOn: () => [this.open.content(), this.decided()],
    // What he said with an earlier decision, whose answer got lost, doesn't go along with the next; what he never sent
    // stands below nobody's decision.
    expire: ({ comment }, tried) => ({
      choice: this.decided(),
      comment: this.decided() || (comment === tried?.comment && this.isSaid(comment)) ? '' : comment,
    }),
  });
  protected readonly decision = form(this.entered, (decision) => {
    disabled(decision, () => !!this.decided());
    required(decision.choice);
    required(decision.comment, { when: ({ valueOf }) => valueOf(decision.choice) === 'rejected' });
  });

  protected readonly declaration = computed(
    () => (this.entered().choice === 'approved' && this.statement()) || this.heading(),
  );
  protected readonly warnings = this.open.warnings;
  protected readonly missing = computed(() => {
    const { choice, comment } = this.entered();
    if (choice !== 'rejected') return this.unmet();
    return comment ? undefined : issueAt('Comments', this.reasonNeeded());
  });

  constructor() {
    this.open.watch(this.entered);
  }

  private isSaid(comment: string): boolean {
    return JSON.stringify(this.open.current).includes(JSON.stringify(comment));
  }

  protected readonly submit = action(async () => {
    const { choice, comment } = this.entered();
    const approved = choice === 'approved';
    await this.open.submit({ ...this.decide()(this.open.id()!, approved, comment), draft: this.entered });
    this.entered.discard();
    await this.leave()(approved);
  });
}
