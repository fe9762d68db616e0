/*
 * Shows the project number field with a company search projected into it. The search is answered
 * without a request: whatever is typed, the same contractor is put into the company signal. From
 * there it reaches the project number component as its contractor and the search field as the
 * chosen name. The project that the component emits is printed as JSON.
 */
import { JsonPipe } from '@angular/common';
import { Component, signal } from '@angular/core';
import { ScreenComponent } from '../src/app/core/ui/screen.component';
import { SearchFieldComponent } from '../src/app/core/ui/search-field.component';
import type { Contractor } from '../src/app/orders/dalvo.service';
import type { ProjectNumber } from '../src/app/orders/project-number';
import { ProjectNumberComponent } from '../src/app/orders/project-number.component';

/** The project number on screens that ask for the company first. */
@Component({
  imports: [JsonPipe, ProjectNumberComponent, ScreenComponent, SearchFieldComponent],
  template: `
    <app-screen heading="Project Details">
      <section class="card">
        <app-project-number [contractor]="company()" (project)="project.set($event)">
          <app-search-field
            label="Company Name"
            placeholder="Select Company"
            [chosen]="company()?.name ?? ''"
            (searched)="company.set(found)"
            (cleared)="company.set(null)"
          />
        </app-project-number>
      </section>
      <output>{{ project() | json }}</output>
    </app-screen>
  `,
})
export class CompanyProjectNumberWorkbenchPage {
  protected readonly found: Contractor = {
    _id: 'contractor-3',
    name: 'Sabar Elektrik',
    contractor_rekto: { vendor_name: 'Sabar Elektrik', vendor_number: 'R-7002' },
  };
  /**
   * Null means that no company is chosen; the search field then gets an empty name, and clearing
   * it leads back here.
   */
  protected readonly company = signal<Contractor | null>(null);
  protected readonly project = signal<ProjectNumber | undefined>(undefined);
}
