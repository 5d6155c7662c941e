import { expect, jest, test } from '@jest/globals';
import { container, screenInFront } from '../../app/common/navigation/navigation.tsx';
import { read, write } from '../../app/platform/storage.ts';
import { tree, type Navigator } from '../../protocol/routes.ts';
import { keyOf, routes, stateOf } from '../trails.ts';
import { enterAs, fill, openApp, see, settle, tap, until } from './phone.ts';

// No navigator has the routes of the older start-up and joining screens, so this file adds them to the resident's.
const above = routes.get(keyOf('user', 'UserMemberList'))!.path.slice(0, -1);
Object.assign(above.reduce<Navigator>((navigator, name) => navigator.routes[name] as Navigator, tree).routes, {
  Get_Started: 'UserGet_Started',
  AppCode: 'UserAppCode',
  Contact: 'UserContact',
  UserRegisterWings: 'UserRegisterWings',
  UserRegisterUnit: 'UserRegisterUnit',
  UserSplashScreen: 'UserSplashScreen',
});

// Our server has none of their endpoints, so these stand in for another's.
const wing = {
  id: 1,
  name: 'A',
  total_floor: 1,
  max_unit_per_floor: 1,
  floor_info: '[[{"id":7,"number":101,"status":3}]]',
};
const legend = [{ id: 3, name: 'Rented', box_bg_color: '#B05F0C', box_depth_color: '#884909' }];
const responses: Record<string, object> = {
  '/api/user/society/app/code': { data: { app: { id: 1, type: 1 }, wings: [wing], legend, selected_unit: {} } },
  '/api/user/society/unit/save': { message: 'Unit saved.' },
  '/api/user/contact/save': { data: { token: 'founder', id: 9, role_id: 1 }, roles: '[]', pwid: 0 },
};
const bodies: string[] = [];
const realFetch = fetch;
jest.spyOn(globalThis, 'fetch').mockImplementation(async (url, request) => {
  const response = responses[new URL(String(url)).pathname];
  if (!response) return realFetch(url, request);
  bodies.push(String(request?.body));
  return { json: async () => response } as Response;
});

async function open(route: string, params?: object) {
  await enterAs('user');
  await openApp();
  container.resetRoot(stateOf([...above, route], params) as never);
  await settle();
}

test('a code leads to the units, and a rented one is asked for without a choice of owner or tenant', async () => {
  await open('Get_Started');
  await tap('Join your Building');
  await fill('Enter Code', 'AB12');
  await tap('Submit', /^101/);
  expect(bodies.at(-1)).toBe('app_code=AB12');
  await see('Is 101 your house?');
  await tap('YES', 'OK');
  expect(JSON.parse(bodies.at(-1)!)).toMatchObject({ id: 7, number: 101, status: 3 });
  expect(screenInFront()).toBe('UserAnnouncementList');
});

test("the older start-up screen goes on to the stored role's app", async () => {
  await open('UserSplashScreen');
  await write({ rid: '4' });
  await see('Orvella');
  await until('the dashboard', () => screenInFront() === 'UserDashboard');
});

test('a single wing shows its units without a legend', async () => {
  await open('UserRegisterUnit', { data: wing });
  await see(/^101/);
});

test('a society is asked for together with its administrator, whose session is stored', async () => {
  await open('Get_Started');
  await tap('Create New Building', /^Type/, 'Society (Single Floor)');
  await fill('Number of divisions', '2');
  await fill('Mobile Number', '9876543210');
  await tap('Submit');
  expect(bodies.at(-1)).toMatch(/^id=&app_name=&total_wings=2&type=2&.*&mobile=9876543210&/);
  expect(read('rid')).toBe('1');
});
