/*
 * Opens the person picker with different limits and exemptions and prints who was chosen. Each
 * button passes a set of inputs to `choose`, which hands them to the dialog unchanged and waits
 * for it to close. The result goes into a signal as a line of usernames.
 */
import { Component, inject, signal } from '@angular/core';
import { DialogsService } from '../src/app/core/ui/dialogs.service';
import type { Person } from '../src/app/people/person';
import { PiModalComponent } from '../src/app/people/pi-modal.component';

/**
 * Only the first person has an `ic`, and the second has a long name and username, so optional data
 * and wrapping both show up.
 */
const people: Person[] = [
  { _id: 'a', full_name: 'Aminah binti Yusof', username: 'aminah', ic: '800101-14-5000' },
  {
    _id: 'b',
    full_name: 'Balasubramaniam a/l Thirunavukkarasu Ramanathan',
    username: 'bala.thirunavukkarasu',
  },
  { _id: 'c', full_name: 'Chong Wei', username: 'chong' },
  { _id: 'd', full_name: 'Devi a/p Kumar', username: 'devi' },
];

@Component({
  template: `
    <main style="padding: 16px">
      <button class="secondary" (click)="choose({ data: people })">One</button>
      <button class="secondary" (click)="choose({ data: people, numberOfSelections: 3 })">Three</button>
      <button class="secondary" (click)="choose({ data: people, exemptUsers: [{ _id: 'a' }, undefined] })">
        One, without Aminah
      </button>
      <button class="secondary" (click)="choose({ data: people, exemptUsers: people })">Nobody left</button>
      <output>{{ chosen() }}</output>
    </main>
  `,
})
export class PiModalWorkbenchPage {
  private readonly dialogs = inject(DialogsService);
  /**
   * Templates reach only members of their class, so the constant is repeated here.
   */
  protected readonly people = people;
  protected readonly chosen = signal('');

  /**
   * Two people picked in the order Chong, Devi give "Chosen: chong, devi". A dialog that closes
   * without a result gives "Chosen: undefined", which tells it apart from an empty choice.
   */
  protected async choose(inputs: Record<string, unknown>): Promise<void> {
    const chosen: Person[] | undefined = await this.dialogs.open(PiModalComponent, inputs);
    this.chosen.set(`Chosen: ${chosen?.map(({ username }) => username).join(', ')}`);
  }
}
