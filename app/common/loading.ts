import { NavigationRouteContext } from '@react-navigation/native';
import { use, useCallback, useEffect, useRef, useState } from 'react';
import type { Answer, Endpoint, List } from '../../protocol/endpoint.ts';
import { confirm, tell } from './alerts.tsx';
import { newKey } from './keys.ts';
import { navigation, screenInFront } from './navigation.tsx';
import { fetchData, Refused, Unreachable, type Failure } from './requests.ts';
import { useRole } from './role.tsx';
import { forgetMembership, tokenFor } from './session.ts';

/** What a list, a page or a form has of its data so far. */
export type Load<Told> = {
  /** The newest answer. Stays while it is asked for anew, also after a failure. */
  answer?: Told;
  /** The answer belongs to another question (the wing before this one). */
  stale: boolean;
  loading: boolean;
  failure?: Failure;
  reload: () => void;
};

type State<Told> = { answer?: Told; asked?: string; loading: boolean; failure?: Failure };

/**
 * Loads what an endpoint tells: at first, when `ask` changes, on `reload`, and when a screen is returned to with
 * `refresh`. The newest question wins; what arrives late, or after the screen has closed, is dropped.
 */
export function useLoad<Ask, Told extends Answer>(endpoint: Endpoint<Ask, Told>, ask: Ask): Load<Told> {
  const role = useRole();
  const asked = JSON.stringify(ask);
  const [state, setState] = useState<State<Told>>({ loading: true });
  const newest = useRef(0);

  const reload = useCallback(async () => {
    const turn = ++newest.current;
    const put = (change: State<Told>) => turn === newest.current && setState(before => ({ ...before, ...change }));
    put({ loading: true, failure: undefined });
    try {
      const answer = await fetchData(endpoint, JSON.parse(asked), { role, token: tokenFor(endpoint) });
      put({ answer, asked, loading: false });
    } catch (failure) {
      put({ loading: false, failure: asFailure(failure) });
    }
  }, [endpoint, asked, role]);

  useEffect(() => {
    void reload();
    const turns = newest;
    return () => void turns.current++;
  }, [reload]);
  useRefresh(reload);

  const { answer, loading, failure } = state;
  return { answer, loading, failure, reload, stale: answer !== undefined && state.asked !== asked };
}

/** Rows that come page by page: `more` asks for the next page, which counts only once it has arrived. */
export type Pages<Row> = Load<List<Row>> & {
  rows: Row[];
  more: () => void;
  /** The next page did not come. `more` asks for the same one again. */
  stalled: boolean;
};

type Later<Row> = { of?: List<Row>; pages: Row[][]; ended?: boolean; failure?: Failure };

export function usePages<Ask extends object, Row>(
  endpoint: Endpoint<Ask, List<Row>>,
  ask: Omit<Ask, 'page'>,
): Pages<Row> {
  const first = useLoad(endpoint, { ...ask, page: 0 } as unknown as Ask);
  const role = useRole();
  const [later, setLater] = useState<Later<Row>>({ pages: [] });
  const busy = useRef(false);
  const current: Later<Row> = later.of === first.answer ? later : { of: first.answer, pages: [] };

  const more = async () => {
    if (busy.current || first.loading || first.stale || current.ended || !first.answer?.total) return;
    busy.current = true;
    try {
      const next = { ...ask, page: current.pages.length + 1 } as unknown as Ask;
      const { data } = await fetchData(endpoint, next, { role, token: tokenFor(endpoint) });
      setLater({ of: first.answer, pages: [...current.pages, data ?? []], ended: !data?.length });
    } catch (failure) {
      // A page that fails again and again is told once.
      setLater({ failure: asFailure(failure), ...current });
    } finally {
      busy.current = false;
    }
  };
  const rows = [...(first.answer?.data ?? []), ...current.pages.flat()];
  return { ...first, failure: first.failure ?? current.failure, rows, more, stalled: !!current.failure };
}

/** Runs `again` whenever the screen is opened once more with the parameter `refresh`. */
export function useRefresh(again: () => void) {
  const params = use(NavigationRouteContext)?.params as { refresh?: boolean } | undefined;
  const seen = useRef(params);
  useEffect(() => {
    if (params !== seen.current && params?.refresh) again();
    seen.current = params;
  }, [params, again]);
}

type ActionOptions<Ask, Told> = {
  /** The title of everything that is told: the screen's own as a rule. */
  title: string;
  /** Asked before anything is sent. */
  question?: string | ((ask: Ask) => string);
  /** The server's message is not shown. */
  silent?: boolean;
  /** What follows once the message is read. Left out when the screen has closed in the meantime. */
  done?: (told: Told, ask: Ask) => void;
};

/** A change that the server makes: asks, sends it once however often the connection fails, tells how it ended. */
export function useAction<Ask, Told extends Answer>(endpoint: Endpoint<Ask, Told>, options: ActionOptions<Ask, Told>) {
  const role = useRole();
  const [busy, setBusy] = useState(false);
  const running = useRef(false);
  const open = useOpen();

  const run = async (ask: Ask) => {
    const { title, question, silent, done } = options;
    if (running.current) return;
    running.current = true;
    try {
      if (question && !(await confirm(title, typeof question === 'string' ? question : question(ask)))) return;
      setBusy(true);
      const told = await fetchData(endpoint, ask, { role, token: tokenFor(endpoint), key: newKey() });
      setBusy(false);
      if (!silent && told.message) await tell(title, told.message);
      if (open.current) done?.(told, ask);
    } catch (failure) {
      setBusy(false);
      await tellFailure(title, asFailure(failure));
    } finally {
      running.current = false;
    }
  };
  return { run, busy };
}

let sessionEndTold = false;

/** Tells what went wrong. Nothing works any more in a session that has ended: that is told once, and the app starts over. */
export async function tellFailure(title: string, failure: Failure): Promise<void> {
  if (failure instanceof Unreachable) return void (await tell('Error', failure.message));
  // The home is where starting over leads to.
  if (!failure.sessionEnded || screenInFront() === 'SocietyAll') return void (await tell(title, failure.message));
  if (sessionEndTold) return;
  sessionEndTold = true;
  await tell(title, failure.message);
  await startOver();
  sessionEndTold = false;
}

/** Leaves the membership. The start of the app finds out whether the person is still signed in. */
export async function startOver() {
  await forgetMembership();
  navigation.reset('Drawer');
}

/** Whether the component is still there when a promise comes back. */
export function useOpen() {
  const open = useRef(true);
  useEffect(() => {
    open.current = true;
    return () => void (open.current = false);
  }, []);
  return open;
}

/** Faults of our own code are not the server's: they go on. */
export function asFailure(failure: unknown): Failure {
  if (failure instanceof Refused || failure instanceof Unreachable) return failure;
  throw failure;
}
