import { Component, computed, inject } from '@angular/core';
import {
  HOT_WORK,
  type HotWork,
  PRECAUTIONS,
  hotWorkOf,
  isConsistent,
  isHotWork,
} from '../../confined-work/hot-work';
import { partsOf } from '../../confined-work/confined-space-work';
import { UserError } from '../../core/api/failure';
import { FormEndComponent } from '../../core/ui/form-end.component';
import { issueAt } from '../../core/ui/form-issue';
import { OpenPermitService } from '../../permits/open-permit';
import { PermitFormComponent } from '../../permits/permit-form.component';
import type { PermitRecord } from '../../permits/permit-record';
import { CopySwitchComponent } from '../copy-switch.component';
import { isCorrection } from '../correction';
import { enteredAs, hotWorkEntries } from '../hot-work-entries';

/** The hot work of a permit and its precautions. Nothing is saved before the next step has its evidence. */
@Component({
  selector: 'app-es-worktype',
  imports: [CopySwitchComponent, FormEndComponent, PermitFormComponent],
  templateUrl: './es-worktype.page.html',
})
export class EsWorktypePage {
  private readonly open = inject(OpenPermitService);
  private readonly isCorrection = isCorrection();
  protected readonly entered = hotWorkEntries();
  protected readonly kinds = HOT_WORK;
  protected readonly declared = computed(() => this.entered().declared ?? hotWorkOf());
  protected readonly missing = computed(() => {
    const declared = this.declared();
    if (isConsistent(declared)) return undefined;
    if (!isHotWork(declared)) return issueAt(HOT_WORK[0].name, 'Tick the kind of hot work');
    return issueAt(
      PRECAUTIONS.find((key) => !declared[key])!,
      'Tick both precautions',
    );
  });

  protected toggle(key: keyof HotWork): void {
    this.declare({ ...this.declared(), [key]: !this.declared()[key] });
  }

  /** Photos of the precautions come along, but a permit that was requested before keeps its own. */
  protected readonly copy = (earlier: PermitRecord) => {
    const segment = partsOf(earlier).form_segment_es;
    if (!segment) throw new UserError('The earlier permit has no hot-work details');
    const { declared, fireExtinguisher, faceRespirator } = enteredAs(segment);
    this.declare(declared);
    if (this.isCorrection) return;
    this.entered.patch({ fireExtinguisher, faceRespirator });
  };

  protected readonly clear = () => {
    this.declare(hotWorkOf());
    if (this.isCorrection) return;
    this.entered.update(({ declared, team }) => ({ declared, team }));
  };

  /** Who ticks nothing has said that there is no hot work. */
  protected async next(): Promise<void> {
    this.entered.patch({ declared: this.declared() });
    await this.open.openStep('es-worktype-member');
  }

  /** Other hot work has to be confirmed anew. */
  private declare(declared?: HotWork): void {
    this.entered.patch({ declared, agreedAt: undefined });
  }
}
