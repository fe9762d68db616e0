/*
 * Hosts the project number field and switches it between free choice and a locked, copied value.
 * The choice is bound both ways, while the resolved project comes back through a separate event.
 * Next stays disabled until a project has arrived.
 */
import { JsonPipe } from '@angular/common';
import { ScreenComponent } from '../src/app/core/ui/screen.component';
import { Component, signal } from '@angular/core';
import type { ProjectNumber } from '../src/app/orders/project-number';
import { ProjectNumberComponent } from '../src/app/orders/project-number.component';

/** The project number of the signed-in user's contractor, chosen or copied from an earlier permit. */
@Component({
  imports: [JsonPipe, ProjectNumberComponent, ScreenComponent],
  template: `
    <app-screen heading="Project Details">
      <button class="secondary" (click)="toggle()">Copy</button>
      <section class="card">
        <app-project-number [(choice)]="choice" [locked]="locked()" (project)="project.set($event)" />
      </section>
      <div class="footer" footer>
        <button class="primary" [disabled]="!project()">Next</button>
      </div>
      <output>{{ project() | json }}</output>
    </app-screen>
  `,
})
export class ProjectNumberWorkbenchPage {
  protected readonly choice = signal({ category: '', number: '' });
  protected readonly locked = signal(false);
  protected readonly project = signal<ProjectNumber | undefined>(undefined);

  /**
   * The lock is flipped first because the next step reads its new value. The first tap locks the
   * field with NI-2025-0042 in category NI; the second unlocks it and empties both parts.
   */
  protected toggle(): void {
    this.locked.update((locked) => !locked);
    this.choice.set(
      this.locked() ? { category: 'NI', number: 'NI-2025-0042' } : { category: '', number: '' },
    );
  }
}
