import { type FormIssue, issueAt } from '../core/ui/form-issue';
import type { Contractor, Vendor } from './dalvo.service';

/** The label of order numbers on all screens. */
export const ORDER_NUMBER = 'LOR / REKTO / ZAV / ZIR / Order No';

/** What the user has chosen so far: the category's code, and the number. */
export interface ProjectChoice {
  category: string;
  number: string;
}

/** The complete choice. */
export interface ProjectNumber extends ProjectChoice {
  vendor: Vendor;
}

/** Returns what is missing in the choice, or undefined if it is complete. */
export function projectIssue(
  { category, number }: ProjectChoice,
  project?: ProjectNumber,
): FormIssue | undefined {
  if (!category) return issueAt('Project Category', 'Project Category is required');
  if (!number) return issueAt(ORDER_NUMBER, `${ORDER_NUMBER} is required`);
  return project ? undefined : { text: "The contractor hasn't loaded yet" };
}

/** The category of order numbers that are in no registration system. */
export const MANUAL = 'Other';

/** Categories whose name on screen differs from the server's. */
const NAMES: Partial<Record<string, string>> = { NI: 'Order', [MANUAL]: 'Other (ZAV / Manual Task)' };

export function categoryName(code: string): string {
  return NAMES[code] ?? code;
}

/** Returns the contractor's entry in the registration system of a category. Its key contains the category's name on screen. */
export function vendorOf(contractor: Contractor | undefined, category: string): Vendor {
  const { vendor_name = null, vendor_number = null } =
    contractor?.[`contractor_${categoryName(category).toLowerCase()}`] ?? {};
  return { vendor_name, vendor_number };
}
