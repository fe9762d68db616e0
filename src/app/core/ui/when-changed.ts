import { effect, untracked } from '@angular/core';

/** Does something each time that a value is another one than before. */
export function whenChanged(value: () => unknown, act: () => void): void {
  let before: { value: unknown } | undefined;
  effect(() => {
    const now = value();
    if (before && before.value !== now) untracked(act);
    before = { value: now };
  });
}
