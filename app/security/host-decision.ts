import { VISITOR_STATUS_UPDATE_URL, type Decision } from '../../protocol/security/visitors.ts';
import { useAction } from '../common/requests/loading.ts';

/** Gives the properties of a visitor's `DecisionButtons`. A refusal reloads too: it means that the guard was quicker. */
export function useHostDecision(title: string, { reload }: { reload: () => void }) {
  const { run, busy } = useAction(VISITOR_STATUS_UPDATE_URL, { title, silent: true });
  return ({ id }: { id: number }) => ({
    busy,
    onDecide: ({ status }: { status: Decision }) => void run({ id, status }).then(reload),
  });
}
