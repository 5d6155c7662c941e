import assert from 'node:assert/strict';

/**
 * Somebody changes these values of a record while its form is open elsewhere. That form, saved as it was opened, must not
 * put one of them back. Name every field of the form.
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
}
