import assert from 'node:assert/strict';
import { isDeepStrictEqual } from 'node:util';
import { attempt } from './testing.ts';

/**
 * Somebody changes these values of a record while its form is open elsewhere. That form, saved as it was opened, must not
 * put one of them back. Name every field of the form; each other text of the record is tried by itself, in case a new one
 * is missing here and in the form's version.
 */
export async function checkOldForm<Form extends object>(
  open: () => Promise<Form>,
  save: (form: Form) => Promise<unknown>,
  changes: Partial<Form>,
) {
  const opened = await open();
  await save({ ...opened, ...changes });
  const changed = await open();
  for (const key of Object.keys(changes) as (keyof Form)[])
    assert.notDeepEqual(changed[key], opened[key], `${String(key)} was not saved`);
  await save(opened);
  assert.deepEqual(await open(), changed);

  for (const [key, text] of Object.entries(changed)) {
    if (typeof text !== 'string' || key in changes || key === 'version') continue;
    const old = await open();
    await attempt(save({ ...old, [key]: `${text} again` }));
    const edited = await open();
    if (isDeepStrictEqual(edited, old)) continue;
    await attempt(save(old));
    assert.deepEqual(await open(), edited, `An old form puts ${key} back.`);
  }
}
