import { type FormIssue, issueAt } from '../core/ui/form-issue';
import type { Contractor, Vendor } from './dalvo.service';

/** What an order's number is called on all screens. */
export const ORDER_NUMBER = 'LOR / REKTO / ZAV / ZIR / Order No';

/** What the user has chosen of the project number block so far: the category's code, and the number. */
export interface ProjectChoice {
  category: string;
  number: string;
}

/** What a screen takes over from it once it is complete. */
export interface ProjectNumber extends ProjectChoice {
  vendor: Vendor;
}

/** Why a screen can't go on with it yet. */
export function lackOf({ category, number }: ProjectChoice, project?: ProjectNumber): FormIssue | undefined {
  if (!category) return issueAt('Project Category', 'Project Category is required');
  if (!number) return issueAt(ORDER_NUMBER, `${ORDER_NUMBER} is required`);
  return project ? undefined : { text: 'The contractor is not known yet' };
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
