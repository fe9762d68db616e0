/** Returns a key for an entry of a list: its name, and how many entries before it have the same name. */
export function keyOf(list: readonly { name: string }[], index: number): string {
  const { name } = list[index];
  return `${name} ${list.slice(0, index).filter((other) => other.name === name).length}`;
}
