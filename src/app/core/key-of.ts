/** Returns a key for an entry of a list: its name, and how many entries before it have the same name. */
export function keyOf(list: readonly { name: string }[], place: number): string {
  const { name } = list[place];
  return `${name} ${list.slice(0, place).filter((other) => other.name === name).length}`;
}
