import { expect, test } from '@jest/globals';
import { screen } from '@testing-library/react-native/pure';
import { container, screenInFront } from '../../app/common/navigation/navigation.tsx';
import { tree, type Navigator } from '../../protocol/routes.ts';
import { keyOf, routes, stateOf } from '../trails.ts';
import { closeApp, enterAs, fill, openApp, see, settle, tap } from './phone.ts';

// No navigator has the routes of the expense register, so this file adds them beside each role's bank details.
const registers = {
  admin: {
    beside: 'AdminBankList',
    added: { Expenses: 'AdminExpenses', ManageExpense: 'AdminExpenseManage', ExpenseView: 'AdminExpenseView' },
  },
  user: { beside: 'UserBank', added: { Expenses: 'UserExpenses', ManageExpense: 'UserExpenseManage' } },
};

async function openRegister(role: keyof typeof registers) {
  const { beside, added } = registers[role];
  const above = routes.get(keyOf(role, beside))!.path.slice(0, -1);
  const stack = above.reduce<Navigator>((navigator, name) => navigator.routes[name] as Navigator, tree);
  Object.assign(stack.routes, added);
  await enterAs(role);
  await openApp();
  container.resetRoot(stateOf([...above, 'Expenses']) as never);
  await settle();
}

test('the committee adds an expense to the register, a resident reads it, and the committee deletes it', async () => {
  await openRegister('admin');
  await tap('Add', /^From Account/, /^Cash/, /^To Account/, /^Audit Fees/);
  await fill('Narration', 'Yearly audit');
  await fill('Amount', '4321.50');
  await tap('Save', 'OK');
  await see(/4321\.50/);
  await closeApp();

  await openRegister('user');
  await tap(/^Audit Fees/);
  expect(screenInFront()).toBe('UserExpenseManage');
  await see('Yearly audit');
  await closeApp();

  await openRegister('admin');
  await tap(/^Audit Fees/);
  await see('Download Bill');
  await tap('Edit', 'Delete', 'YES', 'OK');
  expect(screenInFront()).toBe('AdminExpenses');
  await see(/^Repairs/);
  expect(screen.queryAllByText(/^Audit Fees/)).toEqual([]);
});
