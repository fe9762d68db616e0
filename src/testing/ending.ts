import type { Permit } from '../../permit-server/permits/permit.ts';
import type { OpenPermitService } from '../app/permits/open-permit';
import type { PermitEndingComponent } from '../app/permits/permit-ending.component';
import type { Phone, Tap } from './stories';

/** The tap that closes or terminates the work on a permit, once the page has a photo of the site. */
export function tapToEnd(
  phone: Phone<Permit, OpenPermitService>,
  page: PermitEndingComponent,
  call: 'close' | 'terminate',
  status: string,
): Tap<Permit> {
  page['reason'].set('Rain');
  const { url } = page['photo']()!;
  const stopsWork = call === 'terminate';
  // Terminating doesn't wait for the photo's upload, so the record may lack the photo.
  const isLate = stopsWork && !!phone.waitsFor;
  const isShown = ({ record } = phone) =>
    record.status === status && (isLate || record.permit_forms['permit_site_image_url'] === url);
  return {
    stopsWork,
    call: `${call}-permit`,
    go: () => (call === 'close' ? page['close']() : page['terminate']()),
    isShown,
  };
}
