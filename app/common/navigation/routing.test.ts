import assert from 'node:assert/strict';
import { test } from 'node:test';
import {
  backTo,
  exitTo,
  goBack,
  inFront,
  navigate,
  navigateFrom,
  push,
  replace,
  reset,
  setDrawer,
  start,
  type State,
} from './routing.ts';

/** The open routes of each navigator on the way to the screen in front. */
function shown({ routes, index = routes.length - 1 }: State): string {
  const inner = routes[index].state;
  return routes.map(route => route.name).join(' ') + (inner ? ` > ${shown(inner)}` : '');
}

const open = (from: State, ...names: string[]) => names.reduce((state, name) => navigate(state, name), from);
const back = (state: State) => goBack(state, inFront(state).key);

const leave = (how: typeof backTo, state: State, name: string) => how(state, inFront(state).key, name);

const home = reset(start(), 'SocietyAction');
const admin = open(home, 'AdminDashboard');
const user = open(home, 'UserDashboard');
const top = 'SocietyAction > Dashboard > SocietyAll';
const inAdmin = `${top} AdminDashboard > Dashboard > Dashboard`;

const cases: [what: string, State, becomes: string][] = [
  ['the start', start(), 'Drawer > Spalsh'],
  ['a reset of the whole app', home, top],
  ['a role app opens at its first screen', admin, `${top} AdminDashboard > Dashboard > Dashboard`],
  [
    'a name means the asking app',
    open(admin, 'GateKeeper'),
    `${top} AdminDashboard > Dashboard > Dashboard GateKeeper`,
  ],
  ['… or another one', open(user, 'GateKeeper'), `${top} UserDashboard > Dashboard > Dashboard GateKeeper`],
  ['… or a role app', open(home, 'GateKeeper'), `${top} GateKeeper > Dashboard > Dashboard`],
  ['a name from inside a closed app', open(home, 'Help'), `${top} AdminDashboard > Dashboard > Dashboard Help`],
  ['a name from another branch', open(admin, 'Help', 'Login'), 'Drawer > Spalsh Login'],
  ['a name that nobody has', open(admin, 'toString'), `${top} AdminDashboard > Dashboard > Dashboard`],
  ['a role app closes with all that it holds', open(admin, 'Help', 'SocietyAll'), top],
  ['another membership', open(admin, 'SocietyCreate', 'UserDashboard'), `${top} UserDashboard > Dashboard > Dashboard`],
  [
    '… as seen from the list of them, with a form between',
    navigateFrom(open(home, 'PersonalProfile', 'UserDashboard'), inFront(home).key, 'GateKeeper'),
    `${top} PersonalProfile GateKeeper > Dashboard > Dashboard`,
  ],
  [
    '… while the wings of a new society are set up',
    open(home, 'SocietyCreate', 'Wings', 'ManageApartmentWings', 'UserDashboard'),
    `${top} SocietyCreate UserDashboard > Dashboard > Dashboard`,
  ],
  [
    'a second screen of a route',
    push(open(admin, 'Help'), 'Help'),
    `${top} AdminDashboard > Dashboard > Dashboard Help Help`,
  ],
  ['a screen of the drawer', open(admin, 'Help', 'ContactUS'), `${top} AdminDashboard > Dashboard ContactUS`],
  ['back from there', back(open(admin, 'Help', 'ContactUS')), `${top} AdminDashboard > Dashboard > Dashboard Help`],
  ['on from there', open(admin, 'Help', 'ContactUS', 'TOC'), `${top} AdminDashboard > Dashboard > Dashboard Help TOC`],
  ['back one screen', back(open(admin, 'Help')), `${top} AdminDashboard > Dashboard > Dashboard`],
  ['back from the first screen of a role app', back(admin), top],
  ['back from the first screen of all', back(home), top],
  ['an exit to a list below', leave(exitTo, open(admin, 'Help', 'TOC', 'Wings'), 'Help'), `${inAdmin} Help`],
  [
    '… the nearer of two',
    leave(exitTo, open(push(open(admin, 'Help', 'TOC'), 'Help'), 'Wings'), 'Help'),
    `${inAdmin} Help TOC Help`,
  ],
  ['an exit to a list that was not open', leave(exitTo, open(admin, 'TOC', 'Wings'), 'Help'), `${inAdmin} TOC Help`],
  ['back to a screen below', leave(backTo, open(admin, 'Help', 'TOC', 'Wings'), 'Help'), `${inAdmin} Help`],
  ['back to a screen that is not open', leave(backTo, open(admin, 'TOC', 'Wings'), 'Help'), `${inAdmin} TOC`],
  ['a reset from deep inside', reset(open(admin, 'Help'), 'Drawer'), 'Drawer > Spalsh'],
  ['a reset of the nearest stack only', reset(home, 'Migration'), 'SocietyAction > Dashboard > Migration'],
  ['… which is not the first that holds the name', reset(open(home, 'SplashScreen'), 'IntroAdmin'), 'IntroAdmin'],
  ['a reset to a name from another branch', reset(home, 'Login'), 'Drawer > Login'],
];
for (const [what, state, becomes] of cases) test(what, () => assert.equal(shown(state), becomes));

test('a screen that is returned to keeps its key, and new parameters are merged into its own', () => {
  const list = navigate(admin, 'MemberList', { wing: 2 });
  const again = navigate(open(list, 'MemberDetails', 'MemberManage'), 'MemberList', { tab: 1 });
  const [before, after] = [list, again].map(state => JSON.stringify(state));
  assert.equal(after, before.replace('{"wing":2}', '{"wing":2,"tab":1}'));
  assert.deepEqual(navigate(again, 'MemberList'), again);
});

test('a screen in front stays when all below it goes', () => {
  const login = open(start(), 'Login');
  assert.equal(inFront(reset(login, 'Login')).key, inFront(login).key);
});

test('a screen gives its place to another, unless it has closed', () => {
  const ads = open(home, 'SponserAds');
  const { key } = inFront(ads);
  assert.equal(shown(replace(ads, key, 'AdminDashboard')), `${top} AdminDashboard > Dashboard > Dashboard`);
  const closed = back(ads);
  assert.equal(replace(closed, key, 'AdminDashboard'), closed);
});

test('React Navigation lists every route of a drawer and drops the state of what it has not drawn yet', () => {
  const given = (inner?: State): State => ({
    routes: [
      {
        name: 'SocietyAction',
        state: { routes: [{ name: 'Dashboard', state: { routes: [{ name: 'AdminDashboard', state: inner }] } }] },
      },
    ],
  });
  const drawer = {
    index: 2,
    routes: ['Dashboard', 'ContactUS', 'WingContactUS', 'Feedback'].map(name => ({ name, key: name })),
  };
  assert.equal(
    shown(open(given(drawer), 'Wings')),
    'SocietyAction > Dashboard > AdminDashboard > Dashboard > Dashboard Wings',
  );
  assert.equal(
    shown(open(given(), 'Wings')),
    'SocietyAction > Dashboard > AdminDashboard > Dashboard > Dashboard Wings',
  );
});

test('the side bar of the app in front opens and closes', () => {
  const visible = setDrawer(open(admin, 'Help'));
  assert.notEqual(setDrawer(visible, false), visible);
  assert.deepEqual(setDrawer(visible), setDrawer(visible, false));
  assert.equal(setDrawer(admin, false), admin);
});
