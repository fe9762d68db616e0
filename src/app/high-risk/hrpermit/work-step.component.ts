import { Component, computed, inject, input, model, viewChild } from '@angular/core';
import { action } from '../../core/ui/action';
import { type Entries, entries } from '../../core/ui/entries';
import { OverlayService } from '../../core/ui/overlay.service';
import { QuestionsService } from '../../core/ui/questions.service';
import { HOSTS } from '../../high-risk-work/hosts';
import { PAGES, type PageId } from '../../high-risk-work/items';
import { readWork } from '../../high-risk-work/stored-work';
import type { WorkForm } from '../../high-risk-work/work-form';
import { WorkFormComponent } from '../../high-risk-work/work-form.component';
import { OpenPermitService } from '../../permits/open-permit';
import { PermitFormComponent } from '../../permits/permit-form.component';
import { type CertifiedWork, PermitsService } from '../../permits/permits.service';
import { PhotosService } from '../../photos/photos.service';

/** What is entered about a draft's work. Protective equipment and safety measures are one form on two pages. */
export function workEntries(form: 'work' | 'equipment'): Entries<WorkForm> {
  const draft = inject(OpenPermitService).record;
  return entries<WorkForm>({
    form: `high-risk-${form}`,
    record: draft._id,
    begin: () => readWork(draft.permit_forms?.permit_form_work_type_high_risk),
  });
}

/** A step of a new permit that shows a page of the work's form. `go` saves it once it is complete, and leads on. */
@Component({
  selector: 'app-work-step',
  imports: [PermitFormComponent, WorkFormComponent],
  template: `
    <app-permit-form [heading]="heading()" highRisk>
      <app-work-form [page]="page()" [host]="host" [isCertified]="isCertified" [(form)]="form" />
      <div class="footer" footer>
        @if (work().missing(); as missing) {
          <p class="note centred">{{ missing }}</p>
        }
        <button
          class="primary"
          [disabled]="!work().mayGoOn() || photos.busy() || send.busy()"
          (click)="send()"
        >
          {{ button() }}
        </button>
      </div>
    </app-permit-form>
  `,
})
export class WorkStepComponent {
  private readonly overlays = inject(OverlayService);
  private readonly permits = inject(PermitsService);
  private readonly questions = inject(QuestionsService);
  private readonly draft = inject(OpenPermitService).record;
  protected readonly photos = inject(PhotosService);

  readonly page = input.required<PageId>();
  readonly form = model.required<WorkForm>();
  readonly go = input.required<() => Promise<unknown>>();
  readonly button = input('Next');

  protected readonly host = HOSTS.creation;
  protected readonly heading = computed(() => PAGES[this.page()].title);
  protected readonly work = viewChild.required(WorkFormComponent);
  protected readonly send = action(
    async () => {
      if ((await this.work().check()) && (await this.isMeant())) await this.overlays.during(this.go());
    },
    { overlay: false },
  );
  protected readonly isCertified = (work: CertifiedWork) =>
    this.permits.teamMembersRoleEligibilityCheck(this.draft._id, work);

  /** A page that may stay empty goes on at once: a second tap on the "Next" before it would leave it unseen. */
  private async isMeant(): Promise<boolean> {
    if (!this.work().isEmpty()) return true;
    const message = 'Nothing is ticked on this page. Do you want to proceed?';
    return this.questions.ask({ header: this.heading(), message, confirm: this.button() });
  }
}
