import { NavigationRouteContext } from '@react-navigation/native';
import { use, useCallback, useEffect, useRef, useState } from 'react';
import type { ApiResponse, Endpoint, ListResponse } from '../../protocol/endpoint.ts';
import { confirm, inform } from './alerts.tsx';
import { newKey } from './keys.ts';
import { navigation, screenInFront } from './navigation.tsx';
import { fetchData, Refused, Unreachable, type Failure } from './requests.ts';
import { useRole } from './role.tsx';
import { clearMembership, tokenFor } from './session.ts';

/** What a list, a page or a form has of its data so far. */
export type Load<Result> = {
  /** The newest answer. Stays while it is asked for anew, also after a failure. */
  response?: Result;
  /** The answer belongs to another question (the wing before this one). */
  stale: boolean;
  loading: boolean;
  failure?: Failure;
  reload: () => void;
};

type State<Result> = { response?: Result; bodyJson?: string; loading: boolean; failure?: Failure };

/**
 * Loads what an endpoint tells: at first, when `body` changes, on `reload`, and when a screen is returned to with
 * `refresh`. The newest question wins; what arrives late, or after the screen has closed, is dropped.
 */
export function useLoad<Body, Result extends ApiResponse>(endpoint: Endpoint<Body, Result>, body: Body): Load<Result> {
  const role = useRole();
  const bodyJson = JSON.stringify(body);
  const [state, setState] = useState<State<Result>>({ loading: true });
  const newest = useRef(0);

  const reload = useCallback(async () => {
    const turn = ++newest.current;
    const put = (change: State<Result>) => turn === newest.current && setState(before => ({ ...before, ...change }));
    put({ loading: true, failure: undefined });
    try {
      const response = await fetchData(endpoint, JSON.parse(bodyJson), { role, token: tokenFor(endpoint) });
      put({ response, bodyJson, loading: false });
    } catch (failure) {
      put({ loading: false, failure: asFailure(failure) });
    }
  }, [endpoint, bodyJson, role]);

  useEffect(() => {
    void reload();
    const turns = newest;
    return () => void turns.current++;
  }, [reload]);
  useRefresh(reload);

  const { response, loading, failure } = state;
  return { response, loading, failure, reload, stale: response !== undefined && state.bodyJson !== bodyJson };
}

/** Rows that come page by page: `more` asks for the next page, which counts only once it has arrived. */
export type Pages<Row> = Load<ListResponse<Row>> & {
  rows: Row[];
  more: () => void;
  /** The next page did not come. `more` asks for the same one again. */
  stalled: boolean;
};

type Later<Row> = { of?: ListResponse<Row>; pages: Row[][]; ended?: boolean; failure?: Failure };

export function usePages<Body extends object, Row>(
  endpoint: Endpoint<Body, ListResponse<Row>>,
  body: Omit<Body, 'page'>,
): Pages<Row> {
  const first = useLoad(endpoint, { ...body, page: 0 } as unknown as Body);
  const role = useRole();
  const [later, setLater] = useState<Later<Row>>({ pages: [] });
  const busy = useRef(false);
  const current: Later<Row> = later.of === first.response ? later : { of: first.response, pages: [] };

  const more = async () => {
    if (busy.current || first.loading || first.stale || current.ended || !first.response?.total) return;
    busy.current = true;
    try {
      const next = { ...body, page: current.pages.length + 1 } as unknown as Body;
      const { data } = await fetchData(endpoint, next, { role, token: tokenFor(endpoint) });
      setLater({ of: first.response, pages: [...current.pages, data ?? []], ended: !data?.length });
    } catch (failure) {
      // A page that fails again and again is told once.
      setLater({ failure: asFailure(failure), ...current });
    } finally {
      busy.current = false;
    }
  };
  const rows = [...(first.response?.data ?? []), ...current.pages.flat()];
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

type ActionOptions<Body, Result> = {
  /** The title of everything that is told: the screen's own as a rule. */
  title: string;
  /** Asked before anything is sent. */
  question?: string | ((body: Body) => string);
  /** The server's message is not shown. */
  silent?: boolean;
  /** What follows once the message is read. Left out when the screen has closed in the meantime. */
  done?: (response: Result, body: Body) => void;
};

/** A change that the server makes: asks, sends it once however often the connection fails, tells how it ended. */
export function useAction<Body, Result extends ApiResponse>(
  endpoint: Endpoint<Body, Result>,
  options: ActionOptions<Body, Result>,
) {
  const role = useRole();
  const [busy, setBusy] = useState(false);
  const running = useRef(false);
  const open = useMounted();

  const run = async (body: Body) => {
    const { title, question, silent, done } = options;
    if (running.current) return;
    running.current = true;
    try {
      if (question && !(await confirm(title, typeof question === 'string' ? question : question(body)))) return;
      setBusy(true);
      const response = await fetchData(endpoint, body, { role, token: tokenFor(endpoint), key: newKey() });
      setBusy(false);
      if (!silent && response.message) await inform(title, response.message);
      if (open.current) done?.(response, body);
    } catch (failure) {
      setBusy(false);
      await showFailure(title, asFailure(failure));
    } finally {
      running.current = false;
    }
  };
  return { run, busy };
}

let sessionEndShown = false;

/** Tells what went wrong. Nothing works any more in a session that has ended: that is told once, and the app starts over. */
export async function showFailure(title: string, failure: Failure): Promise<void> {
  if (failure instanceof Unreachable) return void (await inform('Error', failure.message));
  // The home is where starting over leads to.
  if (!failure.sessionEnded || screenInFront() === 'SocietyAll') return void (await inform(title, failure.message));
  if (sessionEndShown) return;
  sessionEndShown = true;
  await inform(title, failure.message);
  await startOver();
  sessionEndShown = false;
}

/** Leaves the membership. The start of the app finds out whether the person is still signed in. */
export async function startOver() {
  await clearMembership();
  navigation.reset('Drawer');
}

/** Whether the component is still there when a promise comes back. */
export function useMounted() {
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
