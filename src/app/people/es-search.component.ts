import { Component, debounced, inject, signal } from '@angular/core';
import { DialogsService } from '../core/ui/dialogs.service';
import { load } from '../core/ui/load';
import { RetryComponent } from '../core/ui/retry.component';
import { ScreenComponent } from '../core/ui/screen.component';
import { nameOf, presentIn } from './person';
import { UsersService } from './users.service';

/** Looks field-team members up by name, to see their certificates. A dialog without inputs or result. */
@Component({
  selector: 'app-es-search',
  imports: [RetryComponent, ScreenComponent],
  template: `
    <app-screen heading="Confined Space">
      <section class="card">
        <h2 class="title">Team Members</h2>
        <input
          #text
          type="search"
          placeholder="Search"
          aria-label="Search by name"
          (input)="name.set(text.value.trim())"
        />
        @for (member of members.value(); track member._id) {
          <div class="row">
            <div>
              <p class="title">{{ nameOf(member) }}</p>
              @for (certificate of presentIn(member.user_certificates); track certificate) {
                <p>{{ certificate.name }}: {{ certificate.status?.value }}</p>
              }
            </div>
          </div>
        }
        @if (members.loading()) {
          <p class="note">Please wait...</p>
        } @else if (members.value()?.length === 0) {
          <p class="note">No results found</p>
        }
        <app-retry [of]="members" />
      </section>
      <div class="footer" footer>
        <button class="primary" (click)="dialogs.close()">Close</button>
      </div>
    </app-screen>
  `,
})
export class EsSearchComponent {
  private readonly users = inject(UsersService);
  protected readonly nameOf = nameOf;
  protected readonly presentIn = presentIn;
  protected readonly dialogs = inject(DialogsService);
  protected readonly name = signal('');
  private readonly settled = debounced(this.name, 300);
  protected readonly members = load(this.settled.value, (name) => this.users.findFieldTeamMembers(name));
}
