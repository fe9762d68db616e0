/**
 * Removes the unwanted characters from a field, and returns the rest. The cursor stays where it is: a new value would move it to the
 * end.
 */
export function removeCharacters(field: HTMLInputElement, unwanted: RegExp): string {
  let index: number;
  while ((index = field.value.search(unwanted)) >= 0) field.setRangeText('', index, index + 1);
  return field.value;
}
