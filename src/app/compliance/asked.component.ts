import { NgTemplateOutlet } from '@angular/common';
import { Component, TemplateRef, computed, contentChild, inject } from '@angular/core';
import { AuthService } from '../core/session/auth.service';
import { ScreenComponent } from '../core/ui/screen.component';
import { ProfileComponent } from '../people/profile.component';
import { OpenChecklistService } from './open-checklist';
import { stepMissing } from './steps';

/**
 * Around a screen on which items are answered, its `<ng-template>`: it opens once it is known what is asked. A draft that
 * isn't described yet is gone on with first.
 */
@Component({
  selector: 'app-asked',
  imports: [NgTemplateOutlet, ProfileComponent, ScreenComponent],
  template: `
    @if (isKnown()) {
      <ng-container [ngTemplateOutlet]="screen()" />
    } @else {
      <app-screen heading="Assessment" [about]="open.name()">
        <app-profile />
        <section class="card centred">
          @if (step(); as step) {
            <p class="title">This checklist is not described yet</p>
            <button class="primary" (click)="open.goOn(step)">Continue</button>
          } @else {
            <p class="title">What is asked could not be loaded</p>
            <button class="primary" [disabled]="open.loaded.loading()" (click)="open.loaded.reload()">
              Try again
            </button>
          }
        </section>
      </app-screen>
    }
  `,
})
export class AskedComponent {
  private readonly role = inject(AuthService).loginRole;
  protected readonly open = inject(OpenChecklistService);
  protected readonly screen = contentChild.required(TemplateRef);
  protected readonly step = computed(() => stepMissing(this.open.record()!));
  protected readonly isKnown = computed(() => {
    const { record, asked } = this.open.loaded.value()!;
    // An assessor goes on with his answers; whoever reworks never sees those.
    const isBegun = this.role() !== 'REWORK' && !!record.checklist_segment?.qa?.assessment?.length;
    return !this.step() && (!!asked?.segments.length || isBegun);
  });
}
