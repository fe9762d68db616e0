/*
 * Gives the pages about the work their common frame: heading, form, and a footer with the button
 * or the reason why the permit is over. The calling page passes in its draft and a `go` function,
 * and keeps control of what is saved and which step follows. A tap on the button runs send(),
 * which checks the form, asks about an empty page and only then calls `go`. For changes to a
 * permit, the record is reloaded on entry so that the footer reflects its present state.
 */
import { Component, booleanAttribute, computed, inject, input, model, viewChild } from '@angular/core';
import { action } from '../../core/ui/action';
import { MissingComponent } from '../../core/ui/missing.component';
import { OverlayService } from '../../core/ui/overlay.service';
import { QuestionsService } from '../../core/ui/questions.service';
import { HOSTS } from '../../high-risk-work/hosts';
import { PAGES, type PageId } from '../../high-risk-work/items';
import type { WorkForm } from '../../high-risk-work/work-form';
import { WorkFormComponent } from '../../high-risk-work/work-form.component';
import { OpenPermitService } from '../../permits/open-permit';
import { PermitFormComponent } from '../../permits/permit-form.component';
import { PhotosService } from '../../photos/photos.service';
import { PermitOverComponent, whyOver } from '../permit-over.component';
import { wizard } from '../wizard';

/** A step with one of the pages about the work. Once it is complete, `go` saves it and opens the next step. */
@Component({
  selector: 'app-work-step',
  imports: [MissingComponent, PermitFormComponent, PermitOverComponent, WorkFormComponent],
  template: `
    <app-permit-form [heading]="heading()" highRisk>
      @if (wizard.host === HOSTS.change) {
        <p class="note">Enter only what you want to add. Everything in the permit stays.</p>
      }
      <app-work-form
        [page]="page()"
        [host]="wizard.host"
        [isCertified]="wizard.isCertified"
        [(form)]="form"
      />
      @if (whyOver(open.record); as reason) {
        <app-permit-over footer [reason]="reason" />
      } @else {
        <div class="footer" footer>
          <app-missing [issue]="work().missing() ?? waitsFor()" />
          <button
            class="primary"
            [disabled]="!work().mayGoOn() || !!waitsFor() || send.busy()"
            (click)="send()"
          >
            {{ button() }}
          </button>
        </div>
      }
    </app-permit-form>
  `,
})
export class WorkStepComponent {
  protected readonly open = inject(OpenPermitService);
  private readonly overlays = inject(OverlayService);
  private readonly questions = inject(QuestionsService);
  private readonly photos = inject(PhotosService);

  readonly page = input.required<PageId>();
  /**
   * Bound both ways: edits in the form go straight into the draft of the page that uses this step.
   */
  readonly form = model.required<WorkForm>();
  readonly go = input.required<() => Promise<unknown>>();
  readonly button = input('Next');
  /** A later step sends this page, so its photos may still be uploading. */
  readonly savesLater = input(false, { transform: booleanAttribute });

  protected readonly HOSTS = HOSTS;
  protected readonly whyOver = whyOver;
  protected readonly wizard = wizard();
  /**
   * With savesLater, missing photos are reported only while the photo service is busy. Without it,
   * they are reported in either case, because this step sends them itself.
   */
  protected readonly waitsFor = computed(() =>
    this.savesLater() && !this.photos.busy() ? undefined : this.photos.missing(),
  );
  protected readonly heading = computed(() => PAGES[this.page()].title);
  /**
   * Can be read only once the view exists; earlier access throws.
   */
  protected readonly work = viewChild.required(WorkFormComponent);
  /**
   * The order matters: a failed check ends the attempt before the question is asked, and a
   * declined question ends it before `go` runs. The action's own overlay is off because the one
   * around `go` covers just the saving and must not appear during the question.
   */
  protected readonly send = action(
    async () => {
      if ((await this.work().check()) && (await this.confirmEmpty())) await this.overlays.during(this.go());
    },
    { overlay: false },
  );

  /**
   * A failed reload is ignored on purpose: the step then goes on with the record it already has.
   * After a successful one, whyOver() may replace the button with the reason.
   */
  constructor() {
    // The work that the user wants to change may have ended since the last step.
    if (this.wizard.host === HOSTS.change) this.open.refresh().catch(() => undefined);
  }

  /** Asks before the user leaves an empty page: a double tap on "Next" could skip it unseen. */
  private async confirmEmpty(): Promise<boolean> {
    // A page with entries passes without a question. Otherwise the confirming button carries the
    // label of the step's own button, such as 'Submit Permit' on the last page.
    if (!this.work().isEmpty()) return true;
    const message = 'Nothing is ticked on this page. Do you want to proceed?';
    return this.questions.ask({ header: this.heading(), message, confirm: this.button() });
  }
}
