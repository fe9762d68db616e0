import { Failure, UserError } from '../core/api/failure';
import { sendIdempotent } from '../core/api/timeouts';

interface Listed {
  checklist_id: string;
  checklist_status?: string;
}

/**
 * How a list begins a new draft; resolves to its id. One whose answer got lost is the one that the list didn't have before,
 * also at the next try. Whoever has left the list finds it there.
 */
export function beginChecklist(
  post: () => Promise<{ _id?: string } | null>,
  list: () => Promise<Listed[]>,
): () => Promise<string> {
  /** What there was before the first try that nobody answered. */
  let known: Set<string> | undefined;
  const find = async () => {
    const isNew = ({ checklist_id, checklist_status }: Listed) =>
      /(CREATED|PENDING)$/.test(checklist_status ?? '') && !known!.has(checklist_id);
    return (await list()).find(isNew)?.checklist_id;
  };
  return async () => {
    let id = known && (await find());
    known ??= new Set((await list()).map(({ checklist_id }) => checklist_id));
    const send = async () => {
      id = (await post())?._id;
      if (!id) throw new UserError("The checklist couldn't be created. Please try again.");
    };
    try {
      if (!id) await sendIdempotent(send, async () => !!(id = await find()));
    } catch (thrown) {
      if (thrown instanceof Failure && thrown.isRefusal) known = undefined;
      throw thrown;
    }
    known = undefined;
    return id!;
  };
}
