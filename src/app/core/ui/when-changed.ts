import { effect, untracked } from '@angular/core';

/** Calls `act` each time the value changes, but not for the first value. */
export function whenChanged(value: () => unknown, act: () => void): void {
  let before: { value: unknown } | undefined;
  effect(() => {
    const current = value();
    if (before && before.value !== current) untracked(act);
    before = { value: current };
  });
}
