/*
 * Searches while the user types: the text and the chosen certificate are signals that together
 * form the request for the member list. The text passes through a delay first, whereas a change of
 * certificate takes effect at once. The results are only displayed, and the dialog closes without
 * a value.
 */
import { Component, debounced, inject, input, signal } from '@angular/core';
import { DialogsService } from '../core/ui/dialogs.service';
import { loadable } from '../core/ui/loadable';
import { RetryComponent } from '../core/ui/retry.component';
import { ScreenComponent } from '../core/ui/screen.component';
import { nameOf, presentIn } from './person';
import { UsersService } from './users.service';

/**
 * A dialog that finds field-team members by name. With `byCertificate`, it also searches by certificate, and shows identity
 * numbers.
 */
@Component({
  selector: 'app-es-search',
  imports: [RetryComponent, ScreenComponent],
  template: `
    <app-screen [heading]="heading()">
      <section class="card">
        <h2 class="title">Team Members</h2>
        <input
          #text
          type="search"
          placeholder="Search"
          aria-label="Search by name"
          autocapitalize="none"
          autocorrect="off"
          spellcheck="false"
          (input)="name.set(text.value.trim())"
        />
        @if (byCertificate()) {
          <select #type aria-label="Certificate" (change)="certificate.set(type.value)">
            <option value="">Any certificate</option>
            @for (offered of certificates.value(); track offered._id) {
              <option [value]="offered._id">{{ offered.name }}</option>
            }
          </select>
          <app-retry [of]="certificates" />
        }
        @for (member of members.value(); track member._id) {
          <div class="row">
            <div>
              <p class="title">{{ nameOf(member) }}</p>
              @if (byCertificate()) {
                <p class="note">{{ member.ic }}</p>
              }
              @for (certificate of presentIn(member.user_certificates); track certificate) {
                @let state = certificate.status?.value;
                <p>{{ certificate.name }}{{ state && ': ' + state }}</p>
              }
            </div>
          </div>
        }
        @if (members.isLoading()) {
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
  readonly heading = input('Confined Space');
  readonly byCertificate = input(false);

  private readonly users = inject(UsersService);
  /**
   * A template reaches only members of its class, so the imported functions are repeated as
   * fields.
   */
  protected readonly nameOf = nameOf;
  protected readonly presentIn = presentIn;
  protected readonly dialogs = inject(DialogsService);
  protected readonly name = signal('');
  /**
   * Follows `name` once it has been unchanged for 300 ms. Typing "ali" quickly leads to one search
   * instead of three.
   */
  private readonly settled = debounced(this.name, 300);
  /**
   * The empty text is the value of "Any certificate". It also stays empty without `byCertificate`,
   * because the select isn't rendered then.
   */
  protected readonly certificate = signal('');
  /**
   * Without `byCertificate` the request is undefined rather than false, and the template shows
   * neither the select nor its retry.
   */
  protected readonly certificates = loadable(
    () => this.byCertificate() || undefined,
    () => this.users.getRequestorCertificateTypes(),
  );
  /**
   * Reads `settled`, not `name`; with `name`, each keystroke would make a new request. The request
   * is an object even before the user types, so an empty name isn't held back here.
   */
  protected readonly members = loadable(
    () => ({ name: this.settled.value(), certificate: this.certificate() }),
    ({ name, certificate }) => this.users.findFieldTeamMembers(name, certificate),
  );
}
