import { Component, computed, inject, signal } from '@angular/core';
import { PermitType } from '../../core/session/sign-in-record';
import { action } from '../../core/ui/action';
import { DialogsService } from '../../core/ui/dialogs.service';
import { OverlayService } from '../../core/ui/overlay.service';
import { SearchFieldComponent } from '../../core/ui/search-field.component';
import { ContactComponent } from '../../people/contact.component';
import { type Person, nameOf } from '../../people/person';
import { PiModalComponent } from '../../people/pi-modal.component';
import { type DivisionChoice, DivisionCascadeComponent } from '../../places/division-cascade.component';
import { ChecklistScreenComponent } from '../checklist-screen.component';
import { ChecklistService } from '../checklist.service';
import { STEPS, description } from '../description';
import { OpenChecklistService } from '../open-checklist';

/** The division for which the crew works, and who answers for it there. */
@Component({
  selector: 'app-requester-ss-member',
  imports: [ChecklistScreenComponent, ContactComponent, DivisionCascadeComponent, SearchFieldComponent],
  template: `
    <app-checklist-screen heading="Project Details">
      <section class="card">
        <app-division-cascade
          [permitType]="DIVISIONS_OF"
          [chosen]="described().place"
          (chosenChange)="described.enter({ place: $event, supervisor: undefined })"
          (choice)="place.set($event)"
        />
        <app-search-field
          label="Supervisor"
          placeholder="Name/IC/Passport"
          [disabled]="!place()"
          [chosen]="supervisor()"
          (searched)="search($event)"
          (cleared)="described.enter({ supervisor: undefined })"
        />
        @if (supervisor()) {
          <app-contact [person]="described().supervisor!" />
        }
      </section>
      <div class="footer" footer>
        @if (missing(); as missing) {
          <p class="note centred">{{ missing }}</p>
        }
        <button class="primary" [disabled]="missing() || next.busy()" (click)="next()">Next</button>
      </div>
    </app-checklist-screen>
  `,
})
export class RequesterSsMemberPage {
  private readonly checklists = inject(ChecklistService);
  private readonly dialogs = inject(DialogsService);
  private readonly open = inject(OpenChecklistService);
  private readonly overlays = inject(OverlayService);

  /** Site checklists have no divisions of their own. */
  protected readonly DIVISIONS_OF = PermitType.confinedSpace;
  protected readonly described = description();
  protected readonly place = signal<DivisionChoice | undefined>(undefined);
  protected readonly supervisor = computed(() => nameOf(this.described().supervisor ?? { _id: '' }));
  protected readonly missing = computed(() => {
    if (!this.described().place.division_id) return 'Select a division';
    if (!this.place()) return 'Select one at each level of the division';
    return this.supervisor() ? '' : 'Search for the supervisor';
  });

  protected readonly search = action(
    async (text: string) => {
      const [top] = this.place()!.values;
      const data = await this.overlays.during(() =>
        this.checklists.getPiList(this.described().stateId, top._id, text),
      );
      const chosen: Person[] | undefined = await this.dialogs.open(PiModalComponent, {
        data,
        heading: 'Select Supervisor',
      });
      if (chosen?.length) this.described.enter({ supervisor: chosen[0] });
    },
    { overlay: false },
  );

  protected readonly next = action(async () => {
    await this.described.save();
    await this.open.goOn(STEPS.team);
  });
}
