import { Component, computed, inject, input } from '@angular/core';
import { AuthService } from '../core/session/auth.service';
import { PermitType } from '../core/session/sign-in-record';
import type { ObjectDetection } from './photo';
import { recognitionLines } from './recognition';

/** Shows what the server recognised on a photo, each object in the colour of its grade. */
@Component({
  selector: 'app-recognition',
  template: `
    @for (line of lines(); track $index) {
      <p [style.color]="line.colour ?? unknown">{{ line.text }}</p>
    }
  `,
  styles: `
    p {
      font-size: 0.875rem;
      font-weight: 600;
    }
  `,
})
export class RecognitionComponent {
  readonly found = input.required<ObjectDetection[] | null | undefined>();
  /** The name of objects for which the server returns none. */
  readonly name = input('');
  /** The colour of an unknown grade. High-risk work shows it like an unrecognised object. */
  protected readonly unknown =
    inject(AuthService).currentUserHR()?.permit_type === PermitType.highRisk ? 'var(--danger-text)' : null;
  protected readonly lines = computed(() => recognitionLines(this.found() ?? [], this.name()));
}
