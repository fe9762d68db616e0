import { Failure, UserError } from '../core/api/failure';
import { sendIdempotent } from '../core/api/timeouts';

interface Listed {
  checklist_id: string;
  checklist_status?: string;
}

/**
 * Returns a function that creates a new checklist and resolves to its id. After a lost response, the new checklist is the one
 * that the list didn't have before, so that another attempt doesn't create a second one.
 */
export function beginChecklist(
  post: () => Promise<{ _id?: string } | null>,
  list: () => Promise<Listed[]>,
): () => Promise<string> {
  /** The checklists before the first attempt without a response. */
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
