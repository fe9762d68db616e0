/** Imports in a module's source code. */
const PARTS = /\b(?:from|import)\s*\(?\s*["'`]([./][^"'`*]*)["'`]/g;

let whole: Promise<unknown> | undefined;

/**
 * Loads all of the client's code in the background, starting from the page's scripts. A browser otherwise loads each part when
 * it is first used, which fails without a network. On a phone, all parts are installed.
 */
export function fetchWholeClient(): Promise<unknown> {
  return (whole ??= fetchParts().catch((thrown) => {
    whole = undefined;
    throw thrown;
  }));
}

function fetchParts(): Promise<unknown> {
  const known = new Set<string>();
  const fetchPart = async (address: string): Promise<unknown> => {
    if (known.has(address)) return undefined;
    known.add(address);
    const text = await (await fetch(address)).text();
    // Without this, the browser would request the part again when it is used.
    document.head.append(
      Object.assign(document.createElement('link'), { rel: 'modulepreload', href: address }),
    );
    return Promise.all(
      Array.from(text.matchAll(PARTS), ([, part]) => fetchPart(new URL(part, address).href)),
    );
  };
  const scripts = document.querySelectorAll<HTMLScriptElement>('script[type="module"][src]');
  return Promise.all(Array.from(scripts, ({ src }) => fetchPart(src)));
}
