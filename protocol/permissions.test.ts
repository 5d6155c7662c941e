import assert from 'node:assert/strict';
import { test } from 'node:test';
import {
  completeMap,
  is_permission_check,
  permissionIds,
  permissionModules,
  showsEntry,
  showsTile,
  type PermissionMap,
} from './permissions.ts';

test('an action is denied by a 0 for its one id, or by the lack of a 1 for several', () => {
  const cases: [map: PermissionMap | null, ids: number | number[], pwid: string, denied: boolean][] = [
    [{ md46: 0 }, 46, '0', true],
    [{ md46: '0' }, [46], '0', true],
    [{ md46: '1' }, 46, '12', false],
    [{}, 46, '0', false],
    [{ md93: 0, md150: '1' }, [93, 150], '0', false],
    [{ md93: 0, md150: 0 }, [93, 150], '0', true],
    [{}, [93, 150], '0', true],
    [{ md46: 1 }, [], '0', true],
    [[], [93, 150], '0', false],
    [[], [93, 150], '12', true],
    [[], 46, '12', false],
    [null, 46, '0', true],
  ];
  for (const [map, ids, pwid, denied] of cases)
    assert.equal(is_permission_check(map, ids, pwid), denied, JSON.stringify({ map, ids, pwid }));
});

test('a dashboard tile needs a 1 for one of its ids', () => {
  const cases: [map: PermissionMap, ids: number | number[] | undefined, shown: boolean][] = [
    [{ md10: 0, md22: '1' }, [10, 22], true],
    [{ md143: 1 }, 143, true],
    [{ md143: 0 }, 143, false],
    [{}, 143, false],
    [{}, undefined, true],
    [[], 143, true],
  ];
  for (const [map, ids, shown] of cases) assert.equal(showsTile(map, ids), shown, JSON.stringify({ map, ids }));
});

test('a menu entry is hidden by a 0 only', () => {
  const cases: [map: PermissionMap, id: number | undefined, shown: boolean][] = [
    [{ md168: '0' }, 168, false],
    [{ md168: 1 }, 168, true],
    [{}, 168, true],
    [{ md168: 0 }, undefined, true],
    [[], 168, true],
  ];
  for (const [map, id, shown] of cases) assert.equal(showsEntry(map, id), shown, JSON.stringify({ map, id }));
});

test('the maps hold every id that the apps know once, the editors those that guard something', () => {
  const admin = `24 28 29 35 36 42 44-47 49 56 57 63 64 66 68 69 73-76 78-82 84 85 87-91 93 95 99 100 104 108-112
    115-125 127-141 143-147 149-161 164-170 174-178 182-187 190-202 208 217 218`;
  const user = '1 2 9 10 18-23 36 54-56 117 140 141 180 189 201 202 205-207 209-215';
  const sorted = (ids: readonly number[]) => [...ids].sort((a, b) => a - b);
  const shown = (modules: typeof permissionModules.module) =>
    sorted([...new Set(modules.flatMap(({ permissions }) => permissions.map(({ id }) => id)))]);
  const without = (ids: string, idle: number[]) => numbers(ids).filter(id => !idle.includes(id));

  assert.deepEqual(sorted(permissionIds.admin), numbers(admin));
  assert.deepEqual(sorted(permissionIds.user), numbers(user));
  assert.deepEqual(shown(permissionModules.admin_module), without(admin, [36, 56, 57]));
  assert.deepEqual(shown(permissionModules.module), without(user, [36, 56, 117, 140, 141, 201, 202]));
});

test('whoever may do all of a group finds its screens on the dashboard', () => {
  const tiles: [group: string, ids: number | number[]][] = [
    ['Payments', 144],
    ['Complaints, proposals and suggestions', [80, 90, 130, 161, 168, 199]],
  ];
  for (const [group, ids] of tiles) {
    const { permissions } = permissionModules.admin_module.find(({ name }) => name === group)!;
    const map = Object.fromEntries(permissions.map(({ id }) => [`md${id}`, 1]));
    assert.ok(showsTile(map, ids), group);
  }
});

/** "1 4-6" as 1, 4, 5, 6. */
const numbers = (ranges: string) =>
  ranges.split(/\s+/).flatMap(range => {
    const [first, last = first] = range.split('-').map(Number);
    return Array.from({ length: last - first + 1 }, (_, index) => first + index);
  });

test('a map from outside becomes complete, with nothing allowed that it does not name', () => {
  assert.deepEqual(completeMap([1, 2, 3, 4], { md1: '1', md2: 0, md3: 7, md99: 1 }), {
    md1: 1,
    md2: 0,
    md3: 0,
    md4: 0,
  });
});
