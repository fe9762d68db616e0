import { ApplicationRef, Component, inject, input } from '@angular/core';
import { action } from '../core/ui/action';
import { FormEndComponent } from '../core/ui/form-end.component';
import type { FormIssue } from '../core/ui/form-issue';
import { ScreenComponent } from '../core/ui/screen.component';
import type { OfflineSections } from '../offline-store/offline-permit';
import { OfflinePermitService } from '../offline-store/offline-permit.service';
import { PhotosService } from '../photos/photos.service';
import { OfflineProfileComponent } from './offline-profile.component';
import { WizardService } from './wizard.service';

/**
 * A step of the offline wizard. Once nothing is `missing`, "Next" writes the `sections` into the permit and opens the next step.
 * For a read-only permit, the fields are disabled and nothing is written.
 */
@Component({
  selector: 'app-offline-step',
  imports: [FormEndComponent, OfflineProfileComponent, ScreenComponent],
  template: `
    <app-screen settings [heading]="wizard.step().heading" [about]="wizard.about()">
      <app-offline-profile />
      <fieldset [disabled]="wizard.isReadonly()"><ng-content /></fieldset>
      <app-form-end
        footer
        [missing]="wizard.isReadonly() ? undefined : missing()"
        [busy]="next.busy() || (!wizard.isReadonly() && photos.busy())"
        [next]="wizard.handover()"
        (goOn)="next()"
      >
        {{ button() }}
      </app-form-end>
    </app-screen>
  `,
  styles: `
    /* Disabled fields must stay readable in sunlight. */
    fieldset:disabled {
      --locked: 1;
    }
  `,
})
export class OfflineStepComponent {
  private readonly client = inject(ApplicationRef);
  protected readonly offline = inject(OfflinePermitService);
  protected readonly photos = inject(PhotosService);
  protected readonly wizard = inject(WizardService);
  readonly button = input('Next');
  readonly missing = input<FormIssue>();
  /** The steps whose declarations have to be made again after this one. */
  readonly voids = input<() => string[]>(() => []);
  /** When the oldest declaration on this step was made, if its content shows that. By default, the draft's age counts. */
  readonly declaredAt = input<number>();
  readonly sections = input.required<() => OfflineSections>();
  /** The draft. It is discarded once the permit contains it. */
  readonly draft = input.required<{ discard(): void }>();

  protected readonly next = action(
    async () => {
      if (!this.wizard.isReadonly()) {
        // The tap may have committed a change to a field, after which something is missing.
        this.client.tick();
        if (this.missing()) return;
        const { path } = this.wizard.step();
        const declaredAt = this.declaredAt() ?? this.offline.declaredAt(this.offline.activePermit()!, path);
        const isKept = await this.offline.change(this.sections()(), path, this.voids()(), declaredAt);
        // If the phone was too full to store the permit, the draft stays.
        if (isKept) this.draft().discard();
      }
      await this.wizard.openNext();
    },
    { overlay: false },
  );
}
