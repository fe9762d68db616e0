import { Capacitor } from '@capacitor/core';

/** The camera's controls by selector, with the names that screen readers announce. */
const CONTROLS = {
  '.shutter': 'Take photo',
  '.accept-use': 'Use photo',
  '.accept-cancel': 'Retake photo',
  '.rotate': 'Turn camera',
  '.pick-image label': 'Choose photo',
  '.no-device label': 'Choose image',
  '.close': 'Close camera',
};

/**
 * Opens the plugin's camera. In a browser, that is a web component made for a mouse, on top of the page. This makes it usable
 * with a keyboard and a screen reader, too.
 */
export async function inBrowserCamera<T>(take: () => Promise<T>): Promise<T> {
  if (Capacitor.isNativePlatform()) return take();
  if (!customElements.get('pwa-camera-modal')) {
    const { defineCustomElements } = await import('@ionic/pwa-elements/loader');
    await defineCustomElements(window);
  }
  const below = document.querySelector<HTMLElement>('ion-app')!;
  const changes = new MutationObserver(() => equip(changes));
  changes.observe(document.body, { childList: true });
  below.inert = true;
  try {
    return await take();
  } finally {
    below.inert = false;
    changes.disconnect();
  }
}

function equip(changes: MutationObserver): void {
  let inside: Document | ShadowRoot = document;
  for (const part of ['pwa-camera-modal-instance', 'pwa-camera']) {
    const shadow: ShadowRoot | null | undefined = inside.querySelector(part)?.shadowRoot;
    if (!shadow) return;
    changes.observe(shadow, { childList: true, subtree: true });
    inside = shadow;
  }
  const controls = Object.entries(CONTROLS).flatMap(([selector, name]) => {
    const control = inside.querySelector<HTMLElement>(selector);
    if (control) Object.assign(control, { role: 'button', ariaLabel: name, tabIndex: 0, onkeydown: press });
    return control ?? [];
  });
  inside.addEventListener('click', waitForPicture, { capture: true });
  if (!(inside as ShadowRoot).activeElement) controls[0]?.focus();
}

function press(event: KeyboardEvent): void {
  if (event.repeat || !['Enter', ' '].includes(event.key)) return;
  event.preventDefault();
  (event.currentTarget as HTMLElement).click();
}

/** Ignores the shutter until the video has started: pressing it earlier would close the camera. */
function waitForPicture(event: Event): void {
  const pressed = event.target as HTMLElement;
  const video = (event.currentTarget as ShadowRoot).querySelector('video');
  if (pressed.closest('.shutter') && video && video.readyState < video.HAVE_CURRENT_DATA)
    event.stopPropagation();
}
