import { UserError } from '../core/api/failure';
import { once } from '../core/api/once';

interface Listed {
  checklist_id: string;
  checklist_status: string;
}

/** Resolves to the id of a new draft. One whose answer got lost is the one that its owner's list didn't have before. */
export async function beginChecklist(
  post: () => Promise<{ _id?: string } | null>,
  list: () => Promise<Listed[]>,
): Promise<string> {
  const known = new Set((await list()).map(({ checklist_id }) => checklist_id));
  let id: string | undefined;
  const send = async () => {
    id = (await post())?._id;
    if (!id) throw new UserError('The server has begun no checklist. Please try again');
  };
  await once(send, async () => {
    const isNew = ({ checklist_id, checklist_status }: Listed) =>
      checklist_status.endsWith('CREATED') && !known.has(checklist_id);
    id = (await list()).find(isNew)?.checklist_id;
    return !!id;
  });
  return id!;
}
