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
 * Where the user approves the record on screen, or rejects it with a reason. The component's content holds the conditions for
 * that, and `unmet` names the first one that isn't met. The two buttons stay in view with the record's warnings and the next
 * step. If the record changes, the choice is cleared, because it was made for the earlier version; the comment stays.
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
  /** What the user declares by approving. It replaces the heading once that is chosen. */
  readonly statement = input('');
  readonly approval = input.required<string>();
  readonly rejection = input.required<string>();
  readonly reasonNeeded = input('A rejection needs a comment');
  readonly unmet = input<FormIssue>();
  /** A decision that was made before, which is only shown. */
  readonly decided = input<Choice>('');
  readonly decide = input.required<(id: string, approved: boolean, comment: string) => Submission>();
  /** The server has accepted the decision: opens the next screen. */
  readonly leave = input.required<(approved: boolean) => unknown>();

  protected readonly entered = formDraft({
    form: 'decision',
    recordId: this.open.id()!,
    fromRecord: (): Entered => ({ choice: this.decided(), comment: '' }),
    // The record has no field for this form. Conflicts are found by `dependsOn` alone.
    compareBy: () => undefined,
    // `decided` may change a moment after the record.
    dependsOn: () => [this.open.content(), this.decided()],
    // If the response to an earlier decision was lost, its comment isn't sent again with the next one. Below a decision that was
    // made before, an unsent comment isn't shown.
    expire: ({ comment }, unconfirmed) => ({
      choice: this.decided(),
      comment:
        this.decided() || (comment === unconfirmed?.comment && this.isInRecord(comment)) ? '' : comment,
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

  private isInRecord(comment: string): boolean {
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
