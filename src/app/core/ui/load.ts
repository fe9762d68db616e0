import { type Signal, computed, effect, inject, linkedSignal, resource } from '@angular/core';
import { failureText } from '../api/failure';
import { ToastsService } from './toasts.service';

interface LoadOptions {
  /** What can't be loaded again stays as it was: right for lists to read, wrong for what is acted upon. */
  keepsOld?: boolean;
}

export interface Load<T> {
  /** What was loaded last for the present question, also while it is loaded again; nothing once that failed. */
  readonly value: Signal<T | undefined>;
  readonly loading: Signal<boolean>;
  readonly failed: Signal<boolean>;
  /** Why it failed. */
  readonly failure: Signal<string>;
  reload(): void;
  /** The screen has learnt it otherwise. */
  set(value: T): void;
}

/**
 * Loads what a screen shows, again whenever the question changes. An answer to an earlier question is dropped;
 * a failure is shown once. Without a question (undefined) nothing is loaded.
 */
export function load<Question, T>(
  question: () => Question | undefined,
  ask: (question: Question) => Promise<T>,
  { keepsOld = false }: LoadOptions = {},
): Load<T> {
  const toasts = inject(ToastsService);
  const answer = resource({
    params: () => question(),
    loader: ({ params }) => ask(params as Question),
  });
  effect(() => {
    const error = answer.error();
    if (error) void toasts.failure(error);
  });
  const failed = computed(() => answer.status() === 'error');
  const value = linkedSignal<Question | undefined, T | undefined>({
    source: () => question(),
    computation: (asked, previous) => {
      if (answer.hasValue()) return answer.value();
      return keepsOld && previous?.source === asked ? previous?.value : undefined;
    },
  });
  return {
    value: value.asReadonly(),
    loading: answer.isLoading,
    failed,
    failure: computed(() => (failed() ? failureText(answer.error()) : '')),
    reload: () => {
      // What is being loaded was asked for earlier, and a resource lets no second question overtake the first.
      if (answer.isLoading()) answer.set(answer.hasValue() ? answer.value() : undefined);
      answer.reload();
    },
    set: (loaded) => answer.set(loaded),
  };
}
