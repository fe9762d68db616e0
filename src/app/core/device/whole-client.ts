/** What a module needs, at once or later, as its text names it. */
const PARTS = /\b(?:from|import)\s*\(?\s*["'`]([./][^"'`*]*)["'`]/g;

let whole: Promise<unknown> | undefined;

/**
 * A browser fetches each part of the client when it is first used: too late once the network is away. A phone has them
 * all. This fetches them in the background, from the page's own scripts on.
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
    // Its text alone would be asked for again when the part is used.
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
