import { type Signal, computed, effect, inject, resource } from '@angular/core';
import type { FailureWords } from '../api/failure';
import { ToastsService } from './toasts.service';

export interface Load<T> {
  /** What was loaded last for the present question, also while it is loaded again; nothing once that failed. */
  readonly value: Signal<T | undefined>;
  readonly loading: Signal<boolean>;
  readonly failed: Signal<boolean>;
  reload(): void;
}

/**
 * Loads what a screen shows, again whenever the question changes. An answer to an earlier question is dropped;
 * a failure is shown once. Without a question (undefined) nothing is loaded.
 */
export function load<Question, T>(
  question: () => Question | undefined,
  ask: (question: Question) => Promise<T>,
  { words }: { words?: FailureWords } = {},
): Load<T> {
  const toasts = inject(ToastsService);
  const answer = resource({
    params: () => question(),
    loader: ({ params }) => ask(params as Question),
  });
  effect(() => {
    const error = answer.error();
    if (error) void toasts.failure(error, words);
  });
  return {
    value: computed(() => (answer.hasValue() ? answer.value() : undefined)),
    loading: answer.isLoading,
    failed: computed(() => answer.status() === 'error'),
    reload: () => void answer.reload(),
  };
}
