/** The `voucher_type_id` of a voucher or a row of the books. */
export const voucherKind = {
  expense: 1,
  income: 2,
  cashWithdrawal: 3,
  cashDeposit: 4,
  purchase: 5,
  /** What was paid on a bill's invoices. */
  billCollection: 6,
  journal: 7,
  /** A wallet's payment on one invoice. */
  settlement: 8,
  /** Money received from a unit. */
  receipt: 9,
  cashTransfer: 10,
  capitalReceipt: 11,
  /** Received from units and not used for an invoice. */
  memberAdvance: 12,
  bankTransfer: 13,
  refund: 14,
} as const;

/** The `category_id` of a ledger account. The app knows only cash and bank; the server sends the others' names. */
export const ledgerGroup = {
  funds: 11,
  loans: 12,
  currentLiabilities: 13,
  memberIncome: 21,
  otherIncome: 22,
  runningCosts: 31,
  repairs: 32,
  administration: 33,
  fixedAssets: 41,
  investments: 42,
  cash: 43,
  currentAssets: 44,
  bank: 47,
} as const;

/** How money reached or left a bank account. A cash account's mode is always cash. */
export const paymentMode = { cash: 1, transfer: 2, cheque: 3 } as const;

/** A receipt is part of the books only once it is approved. */
export const receiptStatus = { waiting: 1, approved: 2, rejected: 3 } as const;

/** The `type` of a bill's line: an amount, the price of a metered unit, or the price of a square foot. */
export const priceType = { fixed: 1, metered: 2, byArea: 3 } as const;

/** A bill's `penalty_type_id` and `penalty_time`. */
export const penaltyType = { none: 0, fixed: 1, percentage: 2 } as const;
export const penaltyOccurrence = { none: 0, once: 1, recurring: 2 } as const;
