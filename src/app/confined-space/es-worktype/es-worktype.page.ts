import { Component, computed, inject, input, signal } from '@angular/core';
import { Router } from '@angular/router';
import { Told } from '../../core/api/failure';
import { ScreenComponent } from '../../core/ui/screen.component';
import { ProfileComponent } from '../../people/profile.component';
import { CopySwitchComponent } from '../../permits/copy-switch.component';
import { HOT_WORK, type HotWork, hotWorkOf, isConsistent } from '../../permits/hot-work';
import { PermitContextService } from '../../permits/permit-context.service';
import { type EsSegment, type PermitRecord, partsOf } from '../../permits/permit-record';

/** The hot work of a permit and its precautions. Nothing is saved before the next step has its evidence. */
@Component({
  selector: 'app-es-worktype',
  imports: [CopySwitchComponent, ProfileComponent, ScreenComponent],
  templateUrl: './es-worktype.page.html',
})
export class EsWorktypePage {
  private readonly context = inject(PermitContextService);
  private readonly router = inject(Router);
  /** Set when a permit is edited that was requested before. */
  readonly isUpdate = input<string>();

  protected readonly kinds = HOT_WORK;
  protected readonly declared = signal(
    hotWorkOf(partsOf(this.context.selectedActivePermit()).form_segment_es),
  );
  protected readonly isConsistent = computed(() => isConsistent(this.declared()));
  /** Photos of the precautions, taken over from an earlier permit. */
  private readonly copied = signal<EsSegment>({});

  protected toggle(key: keyof HotWork): void {
    this.declared.update((declared) => ({ ...declared, [key]: !declared[key] }));
  }

  protected readonly copy = (earlier: PermitRecord) => {
    const segment = partsOf(earlier).form_segment_es;
    if (!segment) throw new Told('The earlier permit has no hot-work details');
    this.declared.set(hotWorkOf(segment));
    const { fire_extinguisher_image_url, fire_extinguisher_image_recognition, face_respirator_image_url } =
      segment;
    this.copied.set({
      fire_extinguisher_image_url,
      fire_extinguisher_image_recognition,
      face_respirator_image_url,
    });
  };

  protected readonly clear = () => {
    this.declared.set(hotWorkOf());
    this.copied.set({});
  };

  protected async next(): Promise<void> {
    this.context.esPermitData.set(this.declared());
    await this.router.navigate(['/tabs/es-worktype-member'], {
      queryParams: { isUpdate: this.isUpdate(), copyData: JSON.stringify(this.copied()) },
      replaceUrl: true,
    });
  }
}
