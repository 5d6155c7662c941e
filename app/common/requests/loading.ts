import { NavigationRouteContext } from '@react-navigation/native';
import { use, useEffect, useEffectEvent, useRef, useState } from 'react';
import {
  pathFor,
  type ApiResponse,
  type Endpoint,
  type ListResponse,
  type Versioned,
} from '../../../protocol/endpoint.ts';
import { same } from '../../../protocol/values.ts';
import { container, isInFront, navigation, screenInFront } from '../navigation/navigation.tsx';
import { useRole } from '../theme/role.tsx';
import { confirm, inform, showToast } from './alerts.ts';
import { changeCount, onChanged, ownChangeCount, recordChange } from './changes.ts';
import { newKey } from './keys.ts';
import { fetchData, Refused, Unreachable, type Failure } from './requests.ts';
import { listOf, received, rowsOf, type Received } from './responses.ts';
import { clearMembership, tokenFor } from './session.ts';
import { beginSave } from './unanswered.ts';

/** The state of a list's, a page's or a form's data. */
export type Load<Result> = {
  /** The newest response. It stays during a reload, and after one that failed. */
  response?: Result;
  /** The response belongs to an earlier body, such as the wing that was chosen before this one. */
  stale: boolean;
  /** The response is from before a change and is being reloaded. A form opened on it would save old values. */
  outdated: boolean;
  loading: boolean;
  failure?: Failure;
  reload: () => void;
};

/**
 * Loads an endpoint's data: at first, when `body` changes, on `reload`, and after any successful change (see
 * `useAction`) as soon as the screen is in front. Only the newest request counts, and none once the screen has closed.
 * What is in `also` is sent too, but loads nothing when it changes.
 */
export function useLoad<Body, Result extends ApiResponse>(
  endpoint: Endpoint<Body, Result>,
  body: Body,
  also?: Partial<Body>,
): Load<Received<Result>> {
  const role = useRole();
  const request = () => fetchData(endpoint, { ...body, ...also }, { role, token: tokenFor(endpoint) });
  return useNewest(endpoint, body, () => request().then(received));
}

type State<Result> = {
  response?: Result;
  bodyJson?: string;
  changes?: number;
  loading: boolean;
  failure?: Failure;
  reloads: number;
};

/** Decides when `request` runs. `afterChange` says that the person did not ask for this reload. */
function useNewest<Result>(
  endpoint: object,
  body: unknown,
  request: (afterChange: boolean) => Promise<Result>,
): Load<Result> {
  const bodyJson = JSON.stringify(body);
  const [state, setState] = useState<State<Result>>({ loading: true, reloads: 0 });
  const newest = useRef<{ changes: number }>(undefined);

  const run = async (afterChange = false) => {
    const attempt = { changes: changeCount() };
    newest.current = attempt;
    function update(next: Partial<State<Result>>) {
      if (attempt === newest.current) setState(before => ({ ...before, ...next }));
    }
    update({ loading: true, failure: undefined });
    try {
      update({ response: await request(afterChange), bodyJson, changes: attempt.changes, loading: false });
    } catch (thrown) {
      const failure = asFailure(thrown);
      const isForNews = afterChange && state.bodyJson === bodyJson && ownChangeCount() <= state.changes!;
      const isQuiet = isForNews && failure instanceof Unreachable;
      update(isQuiet ? { loading: false, changes: attempt.changes } : { loading: false, failure });
    }
  };

  const start = useEffectEvent(run);
  // By an effect, so that a late callback from before another filter was chosen reloads what is shown now. It loads from
  // this moment on, or a list that was pulled down would hide its spinner and show it again.
  const reload = () => setState(before => ({ ...before, loading: true, reloads: before.reloads + 1 }));
  useEffect(() => {
    void start();
    return () => void (newest.current = undefined);
  }, [endpoint, bodyJson, state.reloads]);

  const changes = useChangesWhileInFront();
  useEffect(() => {
    if (newest.current && newest.current.changes < changes) void start(true);
  }, [changes]);

  const { response, loading, failure } = state;
  const stale = response !== undefined && state.bodyJson !== bodyJson;
  const outdated = !failure && (state.changes ?? changes) < changes;
  return { response, loading, failure, stale, outdated, reload };
}

/** The count of changes. It stands still while another screen is in front, and catches up afterwards. */
function useChangesWhileInFront() {
  const key = use(NavigationRouteContext)?.key;
  const [changes, setChanges] = useState(changeCount);
  useEffect(() => {
    const catchUp = () => isInFront(key) && setChanges(changeCount());
    const stops = [onChanged(catchUp), container.addListener('state', catchUp)];
    return () => stops.forEach(stop => stop());
  }, [key]);
  return changes;
}

/**
 * For a load that marks notifications as read on the server, which outdates the unread counts of the screens beneath.
 * That is recorded as the screen closes, or the screen itself would reload.
 */
export function useMarksRead({ response }: Load<ApiResponse>) {
  const hasLoaded = response !== undefined;
  useEffect(() => {
    if (hasLoaded) return () => void recordChange();
  }, [hasLoaded]);
}

/** Rows that come page by page. */
export type Pages<Row> = Load<ListResponse<Row>> & {
  rows: Row[];
  /** Requests the next page. */
  more: () => void;
  /** The next page failed to load. `more` requests the same one again. */
  stalled: boolean;
};

/** The pages that `more` has added to one response. */
type Added<Row> = { to?: ListResponse<Row>; pages: Row[][]; ended?: boolean; failure?: Failure };

/** `reload` starts again with the first page. After a change all loaded pages reload, so the reader keeps their place. */
export function usePages<Body extends { page?: number } | { page_index?: number }, Row>(
  endpoint: Endpoint<Body, ListResponse<Row>>,
  body: Omit<Body, 'page'>,
  pageKey: 'page' | 'page_index' = 'page',
): Pages<Row> {
  const role = useRole();
  const fetchPage = (page: number) =>
    fetchData(endpoint, { ...body, [pageKey]: page } as Body, { role, token: tokenFor(endpoint) });

  const load: Load<ListResponse<Row> & { pages: Row[][] }> = useNewest(endpoint, body, async afterChange => {
    const length = afterChange && !load.stale ? Math.max(pages.length, 1) : 1;
    const responses = await Promise.all(Array.from({ length }, (_, page) => fetchPage(page)));
    return { ...responses[0], pages: responses.map(rowsOf).filter(rows => rows.length > 0) };
  });
  const [lastAdded, setAdded] = useState<Added<Row>>({ pages: [] });
  const added: Added<Row> = lastAdded.to === load.response ? lastAdded : { to: load.response, pages: [] };
  const pages = [...(load.response?.pages ?? []), ...added.pages];
  const busy = useRef(false);

  // A list asks once at each of its lengths, so what has to wait for another response is loaded afterwards.
  const isAwaited = useRef(false);
  const more = async () => {
    isAwaited.current = busy.current || load.loading || load.stale;
    if (isAwaited.current || added.ended || !pages.length) return;
    busy.current = true;
    try {
      const rows = rowsOf(await fetchPage(pages.length));
      setAdded({ to: added.to, pages: rows.length ? [...added.pages, rows] : added.pages, ended: !rows.length });
    } catch (failure) {
      // Keeps the first failure, so a page that fails again and again shows one alert.
      setAdded({ failure: asFailure(failure), ...added });
    } finally {
      busy.current = false;
    }
  };
  // A page that was on its way when a reload began belongs to the response before, so it is loaded again, too.
  const goOn = useEffectEvent(() => (isAwaited.current || busy.current) && more());
  useEffect(() => void goOn(), [load.loading, lastAdded]);
  return { ...load, failure: load.failure ?? added.failure, rows: pages.flat(), more, stalled: !!added.failure };
}

type RowsResponse<Row> = ApiResponse & { data?: readonly Row[] | { users?: readonly Row[] } };

/**
 * The row that a screen was opened with from a list, or what has become of it after a change. So whoever goes back from a
 * form that was refused sees what somebody else has saved.
 */
export function useRow<Body, Row extends { id?: number | string }>(
  opened: Row,
  endpoint: Endpoint<Body, RowsResponse<Row>>,
  body: Body,
): Row {
  const role = useRole();
  const changes = useChangesWhileInFront();
  const [first] = useState(changes);
  const [newest, setNewest] = useState<{ of: Row; row?: Row }>();
  const update = useEffectEvent(() => {
    const show = ({ data }: RowsResponse<Row>) => {
      const rows = listOf(data && 'users' in data ? data.users : (data as readonly Row[]));
      setNewest({ of: opened, row: rows.find(({ id }) => same(id, opened.id)) });
    };
    // Without a response the screen stays as it is.
    void fetchData(endpoint, body, { role, token: tokenFor(endpoint) }).then(show, asFailure);
  });
  useEffect(() => {
    if (changes > first) update();
  }, [changes, first]);
  return (newest?.of === opened && newest.row) || opened;
}

type ActionOptions<Body, Result> = {
  /** The title of the action's alerts, usually the screen's own. */
  title: string;
  /** Must be confirmed before anything is sent. */
  question?: string | ((body: Body) => string);
  /** The server's message of success is not shown. If the screen has closed before its `done`, it is a short note. */
  silent?: boolean;
  /** The request only validates or looks something up, so nothing has to reload. */
  readOnly?: boolean;
  /** What was typed and chosen, where the rest of the body depends on the screen before or changes by itself. */
  entered?: (body: Body) => object;
  /** Runs once the message has been read, unless the screen has closed in the meantime. */
  done?: (response: Result, body: Body) => unknown;
};

/**
 * A request that a press sends: confirms, sends it under one idempotency key, and shows how it ended. A success makes
 * every load outdated: this screen's reload after `done` unless it has left, the others when they are in front again.
 *
 * A lost response may have been a success. So the next press has the same key, until a response has been read: the server
 * then sends its first response again, or says that what was typed before has arrived.
 */
export function useAction<Body, Result extends ApiResponse>(
  endpoint: Endpoint<Body, Result>,
  options: ActionOptions<Body, Result>,
) {
  const role = useRole();
  const [busy, setBusy] = useState(false);
  const running = useRef(false);
  const version = useRef<Versions>({});
  const mounted = useMounted();

  const run = async (body: Body) => {
    const { title, question, silent, readOnly, entered, done } = options;
    let save: ReturnType<typeof beginSave> | undefined;
    if (running.current) return;
    running.current = true;
    try {
      if (question && !(await confirm(title, typeof question === 'string' ? question : question(body)))) return;
      setBusy(true);
      if (!readOnly) {
        const [session, address] = [tokenFor(endpoint), pathFor(endpoint, role)];
        save = beginSave({ key: newKey(), by: running, session, address, entered: entered?.(body) ?? body });
      }
      const sent = withVersion(body, version.current);
      const response = await fetchData(endpoint, sent, { role, token: tokenFor(endpoint), key: save?.key });
      save?.end();
      version.current = {};
      setBusy(false);
      const followUp = async () => {
        if (!silent && response.message) await inform(title, response.message);
        if (mounted.current) await done?.(response, body);
        // `done` tells how a silent one ended. Whoever has left its screen would else not know, and do it again.
        else if (silent && done && !readOnly) showToast(response.message ?? '');
      };
      await (readOnly ? followUp() : recordChange(followUp));
    } catch (thrown) {
      setBusy(false);
      const failure = asFailure(thrown);
      const isLost = failure instanceof Unreachable;
      if (isLost) {
        if (save?.lose() && !mounted.current) return;
      } else {
        save?.end();
        // Somebody else has changed the same, and this person knows it now: the next press may replace it.
        const seen = versionOf(failure.response);
        if (seen) version.current = { opened: versionOf(body), seen };
      }
      const shown = showFailure(title, failure, !mounted.current);
      // While the alert is there, so that a reload that is lost as well adds no second one.
      if (!readOnly && (isLost || failure.response.is_outdated)) await recordChange();
      await shown;
    } finally {
      running.current = false;
    }
  };
  return { run, busy };
}

/** The `version` that a form was opened with, and the one that came with a refusal and takes its place. */
type Versions = { opened?: string; seen?: string };

const versionOf = (body: unknown) => (body as Versioned | undefined)?.version;

const withVersion = <Body>(body: Body, { opened, seen }: Versions): Body =>
  seen && versionOf(body) === opened ? { ...body, version: seen } : body;

const showing = new Set<string>();

/**
 * Shows a failure in an alert. What fails several requests of a screen, such as a lost connection, is shown once. Whoever
 * `hasLeft` the screen is told by its title what was lost there. After the end of a session the app starts over.
 */
export async function showFailure(title: string, failure: Failure, hasLeft = false): Promise<void> {
  const isLost = failure instanceof Unreachable;
  // Starting over leads to this screen, so doing it from here would loop.
  const isOver = !isLost && failure.sessionEnded && screenInFront() !== 'SocietyAll';
  const tellsWhat = isLost && hasLeft && title !== '';
  if (showing.has(failure.message) && !tellsWhat) return;
  showing.add(failure.message);
  await inform(isLost && !tellsWhat ? 'Error' : title, failure.message);
  if (isOver) await startOver();
  showing.delete(failure.message);
}

/** Leaves the membership. The start of the app finds out whether the person is still signed in. */
export async function startOver() {
  await clearMembership();
  navigation.reset('Drawer');
}

/** Whether the component is still mounted, for code that continues after an `await`. */
export function useMounted() {
  const mounted = useRef(true);
  useEffect(() => {
    mounted.current = true;
    return () => void (mounted.current = false);
  }, []);
  return mounted;
}

/** Narrows what was caught to a request's failure. Anything else is a bug in the app, and is thrown again. */
export function asFailure(failure: unknown): Failure {
  if (failure instanceof Refused || failure instanceof Unreachable) return failure;
  throw failure;
}
