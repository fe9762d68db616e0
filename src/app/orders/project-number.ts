import type { Contractor, Vendor } from './dalvo.service';

/** What a screen takes over from the project number block. */
export interface ProjectNumber {
  /** The category's code. */
  category: string;
  vendor: Vendor;
  number: string;
}

/** The code of the category whose numbers no registration system knows. */
export const MANUAL = 'Other';

/** Categories that screens call otherwise than the server does. */
const NAMES: Partial<Record<string, string>> = { NI: 'Order', [MANUAL]: 'Other (ZAV / Manual Task)' };

export function categoryName(code: string): string {
  return NAMES[code] ?? code;
}

/** The contractor's entry in the category's registration system: it is filed under the category's shown name. */
export function vendorOf(contractor: Contractor | undefined, category: string): Vendor {
  const { vendor_name = null, vendor_number = null } =
    contractor?.[`contractor_${categoryName(category).toLowerCase()}`] ?? {};
  return { vendor_name, vendor_number };
}
