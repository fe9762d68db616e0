import { ApplicationRef, Component, inject, input } from '@angular/core';
import { action } from '../core/ui/action';
import { FormEndComponent } from '../core/ui/form-end.component';
import type { FormIssue } from '../core/ui/form-issue';
import { ScreenComponent } from '../core/ui/screen.component';
import type { OfflineSections } from '../offline-store/offline-permit';
import { OfflinePermitService } from '../offline-store/offline-permit.service';
import { PhotosService } from '../photos/photos.service';
import { OfflineProfileComponent } from './offline-profile.component';
import { WalkService } from './walk.service';

/**
 * A step of a capture. "Next" writes what `sections` gives into the permit, once nothing is `missing`, and leads on; when
 * a permit is only looked at, its fields are locked and nothing is written.
 */
@Component({
  selector: 'app-offline-step',
  imports: [FormEndComponent, OfflineProfileComponent, ScreenComponent],
  template: `
    <app-screen settings [heading]="walk.step().heading" [about]="walk.about()">
      <app-offline-profile />
      <fieldset [disabled]="walk.isReadonly()"><ng-content /></fieldset>
      <app-form-end
        footer
        [missing]="walk.isReadonly() ? undefined : missing()"
        [busy]="next.busy() || (!walk.isReadonly() && photos.busy())"
        [next]="walk.handover()"
        (goOn)="next()"
      >
        {{ button() }}
      </app-form-end>
    </app-screen>
  `,
  styles: `
    /* What is looked at has to be read, also in the sun. */
    fieldset:disabled {
      --locked: 1;
    }
  `,
})
export class OfflineStepComponent {
  private readonly client = inject(ApplicationRef);
  protected readonly offline = inject(OfflinePermitService);
  protected readonly photos = inject(PhotosService);
  protected readonly walk = inject(WalkService);
  readonly button = input('Next');
  readonly missing = input<FormIssue>();
  /** The steps on which others have declared something that doesn't hold any more. */
  readonly voids = input<() => string[]>(() => []);
  readonly sections = input.required<() => OfflineSections>();
  /** The entries that the permit holds from then on. */
  readonly entered = input.required<{ discard(): void }>();

  protected readonly next = action(
    async () => {
      if (!this.walk.isReadonly()) {
        // The tap itself may have ended a change after which something is missing.
        this.client.tick();
        if (this.missing()) return;
        const isKept = await this.offline.change(this.sections()(), this.walk.step().path, this.voids()());
        // A full phone keeps at least what was entered.
        if (isKept) this.entered().discard();
      }
      await this.walk.goOn();
    },
    { overlay: false },
  );
}
