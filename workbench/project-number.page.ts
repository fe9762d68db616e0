import { JsonPipe } from '@angular/common';
import { Component, signal } from '@angular/core';
import type { ProjectNumber } from '../src/app/orders/project-number';
import { ProjectNumberComponent } from '../src/app/orders/project-number.component';

/** A project's number as the signed-in user's contractor has it, and copied from an earlier permit. */
@Component({
  imports: [JsonPipe, ProjectNumberComponent],
  template: `
    <main style="padding: 16px; display: grid; gap: 12px">
      <button class="secondary" (click)="earlier.set(earlier() ? undefined : copy)">Copy</button>
      <section class="card">
        <app-project-number [earlier]="earlier()" (project)="project.set($event)" />
      </section>
      <output>{{ project() | json }}</output>
    </main>
  `,
})
export class ProjectNumberWorkbenchPage {
  protected readonly copy = { category: 'NI', number: 'NI-2025-0042' };
  protected readonly earlier = signal<typeof this.copy | undefined>(undefined);
  protected readonly project = signal<ProjectNumber | undefined>(undefined);
}
