/**
 * A tap counts for the button on which the finger went down. Android gives it to whatever lies there once the finger
 * leaves: where a permit has left the list above, that is the next one's.
 */
export function holdTaps(): void {
  const buttonAt = ({ target }: Event) => (target as Element).closest('button, a, label');
  let pressed: Element | null;
  addEventListener('pointerdown', (event) => (pressed = buttonAt(event)), { capture: true });
  const hold = (event: MouseEvent) => {
    const button = buttonAt(event);
    // Keys, and the client itself, press without a finger.
    if (!event.detail || !button || button === pressed) return;
    event.preventDefault();
    event.stopImmediatePropagation();
  };
  addEventListener('click', hold, { capture: true });
}
