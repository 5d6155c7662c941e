import { assign_empty, same } from '../../protocol/values.ts';
import { listOf } from '../common/requests/responses.ts';

/** A record's switch is off when it is missing, empty or 0. */
export const isOn = (value: unknown) => !['', '0', 'false'].includes(assign_empty(value));

export const withId = <Row extends { id: number | string }>(
  rows: readonly Row[] | undefined,
  id: number | string | undefined,
) => listOf(rows).find(row => same(row.id, id));
