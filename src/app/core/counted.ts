/** "1 permit", "2 permits". */
export const counted = (count: number, one: string, many: string) => `${count} ${count === 1 ? one : many}`;
