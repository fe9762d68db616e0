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
import { enteredAs, hotWorkDraft } from '../hot-work-draft';

/** The hot work of a permit and its precautions. They are sent together with the evidence, which is the next step. */
@Component({
  selector: 'app-es-worktype',
  imports: [CopySwitchComponent, FormEndComponent, PermitFormComponent],
  templateUrl: './es-worktype.page.html',
})
export class EsWorktypePage {
  private readonly open = inject(OpenPermitService);
  private readonly isCorrection = isCorrection();
  protected readonly entered = hotWorkDraft();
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

  constructor() {
    if (this.isCorrection) this.entered.announceCorrection();
  }

  protected toggle(key: keyof HotWork): void {
    this.declare({ ...this.declared(), [key]: !this.declared()[key] });
  }

  /** Also copies the photos of the precautions, unless the user corrects a permit: it keeps its own photos. */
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

  /** If nothing is ticked, this declares that there is no hot work. */
  protected async next(): Promise<void> {
    this.entered.patch({ declared: this.declared() });
    await this.open.openStep('es-worktype-member');
  }

  /** If the hot work changes, the Entry Supervisor has to confirm it again. */
  private declare(declared?: HotWork): void {
    this.entered.patch({ declared, agreedAt: undefined });
  }
}
