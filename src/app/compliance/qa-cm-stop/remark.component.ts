/*
 * Shows a text field with two buttons and leaves their effects to whoever opens it. The opener
 * passes in the signal that holds the text and the functions behind both buttons. Nothing here
 * closes the dialog: in `QaCmStopPage`, `send` and `cancel` do that.
 */
import { TitleCasePipe } from '@angular/common';
import { Component, type WritableSignal, input } from '@angular/core';
import { action } from '../../core/ui/action';

const MIN_LETTERS = 3;

/** Asks for the reason to stop or resume work. The dialog stays open, with the text, until the server has accepted the order. */
@Component({
  selector: 'app-remark',
  imports: [TitleCasePipe],
  template: `
    <h2 class="title">Remark</h2>
    <label>
      Remarks/<wbr />Recommendations
      <textarea #text rows="4" [value]="remark()()" (input)="remark().set(text.value)"></textarea>
      <span class="note">At least {{ MIN_LETTERS }} letters</span>
    </label>
    <div class="pair">
      <button class="secondary" (click)="cancel()()">Cancel</button>
      <button
        class="primary"
        [disabled]="remark()().length < MIN_LETTERS || submit.busy()"
        (click)="submit()"
      >
        {{ action() | titlecase }}
      </button>
    </div>
  `,
  styles: `
    :host {
      display: grid;
      gap: 12px;
      padding: 16px;
    }
    /* In large type, the longest word is wider than a narrow screen. */
    :host,
    label {
      grid-template-columns: minmax(0, 1fr);
    }
    /* If there is no room side by side, "Cancel" comes last, as in other dialogs. */
    .pair {
      display: flex;
      flex-wrap: wrap-reverse;
    }
    button {
      flex: 1 8rem;
    }
  `,
})
export class RemarkComponent {
  readonly action = input.required<string>();
  /**
   * The opener's own signal, not a copy. Each keystroke writes to it directly, so the text
   * outlives this component.
   */
  readonly remark = input.required<WritableSignal<string>>();
  readonly send = input.required<() => Promise<void>>();
  readonly cancel = input.required<() => Promise<void>>();
  protected readonly MIN_LETTERS = MIN_LETTERS;
  /**
   * The first call reads the input, the second runs the function. Required inputs can't be read
   * during construction, so this waits for the tap.
   */
  protected readonly submit = action(() => this.send()());
}
