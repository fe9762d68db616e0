/** By what one of a list is followed: its name and, where several have that, its place among them. */
export function keyOf(list: readonly { name: string }[], place: number): string {
  const { name } = list[place];
  return `${name} ${list.slice(0, place).filter((other) => other.name === name).length}`;
}
