/*
 * Appends the permit's id to a configured address and draws the result as an SVG, held as a data
 * URL that the small image and the enlarged one share.
 */
import { Component, computed, inject, input } from '@angular/core';
import { renderSVG } from 'uqr';
import { SETTINGS } from '../core/settings';
import { DialogsService } from '../core/ui/dialogs.service';
import type { RoleAssignment } from './permit-record';

/** A QR code that leads to a permit on the web portal. A tap enlarges it. */
@Component({
  selector: 'app-permit-qr',
  template: `
    <button
      type="button"
      [attr.aria-label]="'QR code of ' + permit().permit_number"
      (click)="dialogs.popupImage(code(), 'QR code of ' + permit().permit_number)"
    >
      <img [src]="code()" alt="" />
    </button>
  `,
  styles: `
    button {
      display: block;
      padding: 0;
      border: 0;
      background: none;
    }
    img {
      display: block;
      width: 48px;
      height: 48px;
    }
  `,
})
export class PermitQrComponent {
  private readonly settings = inject(SETTINGS);
  protected readonly dialogs = inject(DialogsService);
  readonly permit = input.required<Pick<RoleAssignment, 'permit_id' | 'permit_number'>>();
  protected readonly code = computed(() => {
    // One pixel per module is enough, because an SVG scales without blur. Level L corrects the
    // fewest errors but needs the fewest modules.
    const drawing = renderSVG(this.settings.qrUrl + this.permit().permit_id, { ecc: 'L', pixelSize: 1 });
    // Escaped, because a bare `#` in the drawing would start a URL fragment and cut it off.
    return `data:image/svg+xml,${encodeURIComponent(drawing)}`;
  });
}
