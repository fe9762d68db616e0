import {
  DestroyRef,
  Directive,
  ElementRef,
  type Signal,
  inject,
  input,
  linkedSignal,
  signal,
} from '@angular/core';

/** The element of a row in a list. It knows whether the row is in view. */
@Directive({ selector: '[appListRow]', exportAs: 'listRow' })
export class ListRowDirective<Row> {
  readonly row = input.required<Row>({ alias: 'appListRow' });
  /** At least a part of the row is in view. */
  readonly isInView = inView();
  /** The row is, or was, less than a screen away from view. */
  readonly wasNear = linkedSignal<boolean, boolean>({
    source: inView('100%'),
    computation: (isNear, previous) => isNear || !!previous?.value,
  });
}

/** Whether the element is in view, or closer to it than the margin. Older browsers ignore the margin. */
function inView(scrollMargin?: string): Signal<boolean> {
  const isInView = signal(false);
  const observer = new IntersectionObserver((changes) => isInView.set(changes.at(-1)!.isIntersecting), {
    scrollMargin,
  });
  observer.observe(inject<ElementRef<Element>>(ElementRef).nativeElement);
  inject(DestroyRef).onDestroy(() => observer.disconnect());
  return isInView.asReadonly();
}
