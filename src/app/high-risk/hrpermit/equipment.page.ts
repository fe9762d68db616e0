import { Component, inject } from '@angular/core';
import { Router } from '@angular/router';
import { WorkStepComponent, workEntries } from './work-step.component';

/** The fifth step of a new permit: what the team wears. The last step sends it. */
@Component({
  selector: 'app-hrpermit-equipment',
  imports: [WorkStepComponent],
  template: `<app-work-step page="equipment" [(form)]="entered" [go]="next" />`,
})
export class EquipmentPage {
  private readonly router = inject(Router);
  protected readonly entered = workEntries('equipment');

  protected readonly next = () =>
    this.router.navigate(['/hrpermit/measures'], { queryParamsHandling: 'preserve', replaceUrl: true });
}
