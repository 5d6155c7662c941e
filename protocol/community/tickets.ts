// What complaints, proposals, suggestions and tasks have in common.

/** The query of a list's PDF. */
export const ticketQuery = [
  'token',
  'start_date',
  'end_date',
  'status_id',
  'type_id',
  'priority_id',
  'wing_id',
] as const;
