/**
 * A tap counts for the button on which the finger went down. Android gives it to whatever lies there once the finger
 * leaves: where a permit has left the list above, that is the next one's.
 */
export function holdTaps(): void {
  const buttonAt = ({ target }: Event) => (target as Element).closest('button, a, label');
  /** Not known for what is pressed without a finger: by a key, a screen reader or the client itself. */
  let pressed: Element | null | undefined;
  const hold = (event: MouseEvent) => {
    const button = buttonAt(event);
    const isMeant = !event.detail || pressed === undefined || button === pressed;
    pressed = undefined;
    if (!button || isMeant) return;
    event.preventDefault();
    event.stopImmediatePropagation();
  };
  addEventListener('pointerdown', (event) => (pressed = buttonAt(event)), { capture: true });
  addEventListener('click', hold, { capture: true });
}
