/*
 * Builds a dialog that shows a checklist of equipment, or a picture of one, and has the Requestor
 * certify it with a tick. The key in `checklist` selects the entry to show, while the permit
 * supplies its number and the Requestor's name, identity number and photo. The tick enables the
 * confirming button, which closes the dialog with `true`; Cancel closes it without a value.
 * Nothing is stored here, so whoever opens the dialog has to act on its result.
 */
import { Component, computed, inject, input, signal } from '@angular/core';
import { DialogsService } from '../core/ui/dialogs.service';
import { ScreenComponent } from '../core/ui/screen.component';
import { FaceComponent } from '../people/face.component';
import { faceOf } from '../people/person';
import type { PermitRecord } from '../permits/permit-record';
import { INSPECTED, SSKA_PICTURE } from './equipment-items';
import type { ItemFacts } from './item';

/**
 * The content is in `groups` or in `picture`: SSKM lists its items, while SSKA has a picture and
 * an empty `groups`. Group names, item names and standards are track keys in the template, so they
 * should differ within their own list.
 */
interface Checklist {
  title: string;
  button: string;
  picture?: string;
  groups: { name: string; items: { name: string; standards?: string[] }[] }[];
}

/**
 * The Record type demands an entry for each key that `ItemFacts` allows, so a key added there
 * doesn't compile until its checklist is here too.
 */
const CHECKLISTS: Record<NonNullable<ItemFacts['checklist']>, Checklist> = {
  SSKM: {
    title: 'Senarai Semakan Peralatan Bagi Kerja di Menara (SSKM)',
    button: 'Comply',
    groups: [
      {
        name: 'Full Harness ( PPE )',
        items: [
          { name: 'Working At Height ( WAH ) Helmet' },
          { name: 'Safety Helmet' },
          { name: 'Safety Shoes' },
          {
            name: 'Fall Protection Equipment',
            standards: ['Standard: BS EN 361', 'Standard: BS EN 358', 'Standard: BS EN 813'],
          },
          {
            name: 'Y-Lanyard',
            standards: ['Standard Y-Lanyard: BS EN 354', 'Standard Y-Lanyard: BS EN 362'],
          },
          { name: 'Safety Glove' },
        ],
      },
      {
        name: 'Working Tools',
        items: [
          { name: 'Static Rope (EN 1891 TYPE A)(11mm)(5 years start using date)' },
          { name: 'Rope Bag' },
          { name: 'Anchor Strap (5 years start using date)' },
          { name: 'Belaying Device (5 years start using date)' },
        ],
      },
    ],
  },
  SSKA: {
    title: 'Senarai Semakan Peralatan Untuk Kerja Awam ( SSKA )',
    button: 'Agree',
    picture: SSKA_PICTURE,
    groups: [],
  },
};

/** A dialog in which the Requestor certifies the work's equipment. It returns true only if the Requestor has done so. */
@Component({
  selector: 'app-equipment-check',
  imports: [FaceComponent, ScreenComponent],
  template: `
    <app-screen [heading]="checklist()" [about]="permit()?.permit_number ?? ''">
      <section class="card row">
        <app-face [photo]="requestor().photo" />
        <div>
          <p class="note">Requestor</p>
          <p class="title">{{ requestor().full_name }}</p>
          <p class="note">Identity No. {{ requestor().ic }}</p>
        </div>
      </section>
      <section class="card">
        <h2 class="title">{{ shown().title }}</h2>
        @if (shown().picture; as picture) {
          <img [src]="picture" [alt]="shown().title" />
        }
        @for (group of shown().groups; track group.name) {
          <h3>{{ group.name }}</h3>
          <ul>
            @for (item of group.items; track item.name) {
              <li>
                {{ item.name }}
                @for (standard of item.standards; track standard) {
                  <p class="note">{{ standard }}</p>
                }
              </li>
            }
          </ul>
        }
      </section>
      <div class="footer" footer>
        @if (!certified()) {
          <p class="note centred">Please tick and comply to proceed ...</p>
        }
        <label class="tick">
          <input type="checkbox" [checked]="certified()" (change)="certified.set(!certified())" />
          <span>
            <b>Certify by Requestor</b><br />
            {{ INSPECTED }}
          </span>
        </label>
        <div class="row">
          <button class="secondary" (click)="dialogs.close()">Cancel</button>
          <button class="primary" [disabled]="!certified()" (click)="dialogs.close(true)">
            {{ shown().button }}
          </button>
        </div>
      </div>
    </app-screen>
  `,
  styles: `
    h3 {
      margin: 0;
      font-size: 1rem;
      font-weight: 700;
    }
    ul {
      display: grid;
      gap: 8px;
      margin: 0;
      padding-inline-start: 20px;
    }
    .footer .tick {
      font-size: 0.9375rem;
    }
    .footer button {
      flex: 1;
      min-height: 50px;
    }
  `,
})
export class EquipmentCheckComponent {
  /**
   * Also the heading of the screen, above the full title from the entry.
   */
  readonly checklist = input.required<NonNullable<ItemFacts['checklist']>>();
  /**
   * May be absent: the screen then gets an empty text in place of the permit number.
   */
  readonly permit = input<PermitRecord>();
  /** The permit's Requestor, also while another user corrects the permit. */
  protected readonly requestor = computed(() => {
    // Any step of this path may be absent. The empty object at its end lets the destructuring
    // yield undefined fields instead of throwing.
    const { requester_id, requester_last_login_fr_image_url: face } =
      this.permit()?.permit_forms?.permit_form_team_members ?? {};
    // Spreading an undefined requester adds nothing, so the template still gets an object. `||` is
    // needed rather than `??`: a photo address of only spaces is trimmed to an empty text, which
    // has to fall through to `faceOf`.
    return { ...requester_id, photo: face?.trim() || faceOf(requester_id) };
  });
  /**
   * A template only reaches members of its class, so the imported text is repeated as a field.
   */
  protected readonly INSPECTED = INSPECTED;
  protected readonly shown = computed(() => CHECKLISTS[this.checklist()]);
  /**
   * Starts unticked in each new dialog. The checkbox flips it and is also bound to it, so the box
   * and the button agree.
   */
  protected readonly certified = signal(false);
  protected readonly dialogs = inject(DialogsService);
}
