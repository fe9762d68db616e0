import { Component, inject, signal } from '@angular/core';
import { NonNullableFormBuilder, ReactiveFormsModule, Validators } from '@angular/forms';
import { Router } from '@angular/router';
import { Told } from '../../core/api/failure';
import { AuthService } from '../../core/session/auth.service';
import { action } from '../../core/ui/action';
import { load } from '../../core/ui/load';
import { RetryComponent } from '../../core/ui/retry.component';
import { ScreenComponent } from '../../core/ui/screen.component';
import { InputTrimDirective } from '../../core/ui/trim.directive';
import type { ProjectNumber } from '../../orders/project-number';
import { ProjectNumberComponent } from '../../orders/project-number.component';
import { ProfileComponent } from '../../people/profile.component';
import { CopySwitchComponent } from '../../permits/copy-switch.component';
import { PermitContextService } from '../../permits/permit-context.service';
import type { PermitRecord } from '../../permits/permit-record';
import { PermitsService } from '../../permits/permits.service';
import { LocationService } from '../../places/location.service';
import type { Site } from '../../places/site';
import { SiteLocationComponent } from '../../places/site-location.component';

/** The first step of a new permit: for which order the work is done, where, and who supervises it. */
@Component({
  selector: 'app-es-workitem',
  imports: [
    CopySwitchComponent,
    InputTrimDirective,
    ProfileComponent,
    ProjectNumberComponent,
    ReactiveFormsModule,
    RetryComponent,
    ScreenComponent,
    SiteLocationComponent,
  ],
  templateUrl: './es-workitem.page.html',
})
export class EsWorkitemPage {
  private readonly auth = inject(AuthService);
  private readonly locations = inject(LocationService);
  private readonly permits = inject(PermitsService);
  private readonly router = inject(Router);
  private readonly draft = inject(PermitContextService).selectedActivePermit()!;

  protected readonly states = load(
    () => true,
    () => this.locations.getHRStates(),
  );
  protected readonly copied = signal<Pick<ProjectNumber, 'category' | 'number'> | undefined>(undefined);
  protected readonly project = signal<ProjectNumber | undefined>(undefined);
  protected readonly site = signal<Site | undefined>(undefined);
  protected readonly workItemForm = inject(NonNullableFormBuilder).group({
    confined_space_number: ['', Validators.required],
    administrative_division_id: ['', Validators.required],
    permit_is_TP: [null as boolean | null, Validators.required],
    kq_supervisor: ['', Validators.required],
    kq_contact_number: ['', [Validators.required, Validators.pattern(/^\d+$/)]],
  });

  protected readonly copy = ({ permit_is_TP, permit_forms }: PermitRecord) => {
    const earlier = permit_forms?.permit_form_project_details;
    if (!earlier) throw new Told('The earlier permit has no project details');
    const { order_number_category = '', project_title = '' } = earlier;
    this.copied.set({ category: order_number_category, number: project_title });
    this.workItemForm.reset({
      ...earlier,
      administrative_division_id: earlier.administrative_division_id._id,
      permit_is_TP,
    });
    // Tells what the earlier permit lacks.
    this.workItemForm.markAllAsTouched();
  };

  protected readonly clear = () => {
    this.copied.set(undefined);
    this.workItemForm.reset();
  };

  protected readonly next = action(
    async () => {
      const { permit_is_TP, ...details } = this.workItemForm.getRawValue();
      const { category, vendor, number } = this.project()!;
      const { latitude, longitude, address = null } = this.site()!;
      await this.permits.updateProjectDetails(
        this.draft._id,
        {
          ...details,
          administrative_division_type: 'STATE',
          order_number_category: category,
          vendor_number: vendor.vendor_number,
          project_title: number,
          project_number: 'required to add later in next page',
          project_location: address,
          project_coordinates: { lat: latitude, long: longitude, address },
        },
        permit_is_TP!,
      );
      await this.rememberContractType(permit_is_TP!);
      this.locations.listenState.set(details.administrative_division_id);
      await this.router.navigate(['/tabs/team-member'], { replaceUrl: true });
    },
    { words: 'draft' },
  );

  /** It decides which Permit Issuers the contractor's people can choose from now on. */
  private async rememberContractType(is_TP: boolean): Promise<void> {
    const record = (await this.auth.getCurrentUser())!;
    const contractor = record.user.contractor && { ...record.user.contractor, is_TP };
    await this.auth.setHRCurrentUser({ ...record, user: { ...record.user, contractor } });
  }
}
