import assert from 'node:assert/strict';
import { after, test } from 'node:test';
import { openJourney, sees, tap } from './browser.ts';

const { phoneOf, close, ...make } = await openJourney();
after(close);

test('on a phone of 320 points the header fits, a join request is readable, and the sixth unit is found', async () => {
  const society = make.society({ name: 'Green Meadows Co-operative Housing Society' });
  const [flat] = make.unitsOf(make.wing(society, { name: 'A', floors: 2, units: 6 }));
  const request = { first_name: 'Ravi', image: 'lost.jpg', member_count: 2, status: 0 };
  make.member(society, 'user', { ...request, unit_id: flat.id, unit_status_id: 1 });
  const asha = make.person();
  make.admin(society, { person: asha });
  const page = await phoneOf(asha, { viewport: { width: 320, height: 600 } });
  const button = (name: string | RegExp) => page.getByRole('button', { name }).filter({ visible: true });

  async function assertSideBySide(...names: (string | RegExp)[]) {
    let edge = 0;
    for (const name of names) {
      const { x, width, height } = (await button(name).boundingBox())!;
      assert.ok(x >= edge && x + width <= 320 && height <= 44, `${name} at ${x}, ${width} by ${height}`);
      edge = x + width;
    }
  }
  await tap(page, /^Green Meadows/);
  await button(/^Members/).waitFor();
  await assertSideBySide('Menu', /my properties$/, 'Reload', 'Notifications');
  await tap(page, 'Members');
  await button(/^Ravi.*Waiting for approval/).waitFor();
  await assertSideBySide('Back', 'Reload', 'Search', 'Menu');

  // His picture is missing on the server, and he has neither children nor an area.
  await tap(page, /^Ravi/);
  await button(/^Image of Ravi/)
    .getByText('R', { exact: true })
    .waitFor();
  await sees(page, 'Adult Count', 'Child Count', 'Square Feet');

  await tap(page, 'Back', 'Add', 'Scroll right: 2 more per floor');
  await button('Scroll left: 2 more per floor').waitFor();
  // The grid takes its time to scroll.
  const sixth = await button('206 Owner').elementHandle();
  await page.waitForFunction(unit => unit!.getBoundingClientRect().right <= 320, sixth);
  assert.deepEqual(page.faults, []);
});
