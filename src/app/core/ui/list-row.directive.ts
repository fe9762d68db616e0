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

/** The place of a row in a list, which knows whether the row is in view. */
@Directive({ selector: '[appListRow]', exportAs: 'listRow' })
export class ListRowDirective<Row> {
  readonly row = input.required<Row>({ alias: 'appListRow' });
  /** Some of it is. */
  readonly isInView = inView();
  /** It is, or was, less than a screen away. */
  readonly wasNear = linkedSignal<boolean, boolean>({
    source: inView('100%'),
    computation: (isNear, previous) => isNear || !!previous?.value,
  });
}

/** Whether the element is in view, or closer than the margin. Older browsers know no margin here, and go without. */
function inView(scrollMargin?: string): Signal<boolean> {
  const isInView = signal(false);
  const observer = new IntersectionObserver((changes) => isInView.set(changes.at(-1)!.isIntersecting), {
    scrollMargin,
  });
  observer.observe(inject<ElementRef<Element>>(ElementRef).nativeElement);
  inject(DestroyRef).onDestroy(() => observer.disconnect());
  return isInView.asReadonly();
}
