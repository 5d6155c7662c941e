import assert from 'node:assert/strict';
import { test } from 'node:test';
import { pathFor, queryOf, type Download, type Endpoint, type Role } from './endpoint.ts';

process.env.EXPO_PUBLIC_API_BASE_URL = 'https://api.test';
process.env.EXPO_PUBLIC_STORAGE_BASE_URL = 'https://storage.test';
process.env.EXPO_PUBLIC_SESSION_CHECK_PATH = 'session/alive';
// Imported only now, because the addresses are made from the settings above.
const staffProfile = await import('./staffapps/profile.ts');
const at = {
  ...(await import('./account/help.ts')),
  ...(await import('./account/login.ts')),
  ...(await import('./account/profiles.ts')),
  ...(await import('./accounting/statements.ts')),
  ...(await import('./billing/generated-bills.ts')),
  ...(await import('./collection/collection.ts')),
  ...(await import('./collection/invoices.ts')),
  ...(await import('./collection/payments.ts')),
  ...(await import('./collection/receipts.ts')),
  ...(await import('./community/complaints.ts')),
  ...(await import('./community/meetings.ts')),
  ...(await import('./community/tasks.ts')),
  ...(await import('./facilities/documents.ts')),
  ...(await import('./gatekeeper/entries.ts')),
  ...(await import('./security/vehicles.ts')),
  ...(await import('./security/visitors.ts')),
  ...(await import('./shell/dashboards.ts')),
};

const posted = (role: Role, endpoint: Endpoint) => `https://api.test${pathFor(endpoint, role)}`;
const fetched = <Key extends string>(role: Role, from: Download<Key>, values: Partial<Record<Key, string | number>>) =>
  `https://api.test${pathFor(from, role)}${queryOf(from, values)}`;

const period = { end_date: '2025-03-31', start_date: '2025-03-01', token: 't' };
const inPeriod = 'token=t&start_date=2025-03-01&end_date=2025-03-31';

const addresses = {
  'one path under the prefix of each role': [
    [posted('admin', at.VEHICLE_LIST_URL), 'https://api.test/api/admin/vehicle/lists'],
    [posted('user', at.VEHICLE_LIST_URL), 'https://api.test/api/user/vehicle/lists'],
    [posted('visitor', at.VISITOR_SAVE_URL), 'https://api.test/api/visitor/visitor/save'],
    [posted('admin', at.BILL_TYPE_PAID_LIST_URL), 'https://api.test/api/admin/bills'],
    [posted('admin', at.SESSION_CHECK_URL), 'https://api.test/api/admin/session/alive'],
  ],
  'paths that differ by role': [
    [posted('admin', at.BILL_DETAILS_URL), 'https://api.test/api/admin/bills/details'],
    [posted('user', at.BILL_DETAILS_URL), 'https://api.test/api/user/bill/details'],
    [posted('admin', at.BILL_PAYMENT_RECEIPT), 'https://api.test/api/admin/bills/invoice/payment/receipt'],
    [posted('user', at.BILL_PAYMENT_RECEIPT), 'https://api.test/api/user/bill/payment/receipt'],
    [posted('admin', at.MEETING_STATUS_UPDATE_URL), 'https://api.test/api/admin/meeting/attend/unit/status/update'],
    [posted('user', at.MEETING_STATUS_UPDATE_URL), 'https://api.test/api/user/meeting/status/update'],
    [posted('admin', at.COMPLAIN_ASSIGN_LIST_URL), 'https://api.test/api/admin/complain/assign/list'],
    [posted('user', at.COMPLAIN_ASSIGN_LIST_URL), 'https://api.test/api/user/complain/assign/lists'],
    [posted('user', at.PROFILE_SAVE_URL), 'https://api.test/api/user/user/update'],
    [posted('vendor', staffProfile.PROFILE_SAVE_URL), 'https://api.test/api/vendor/user/profile/save'],
  ],
  'one address for every role': [
    [posted('user', at.LOGOUT_URL), 'https://api.test/api/admin/user/logout'],
    [posted('admin', at.FEEDBACK_SAVE_URL), 'https://api.test/api/user/feedback/save'],
    [posted('admin', at.GET_CATEGORY_LISTS), 'https://api.test/api/user/category/sub/lists'],
  ],
  'queries in the order of their download': [
    [fetched('admin', at.EXPENSE_DOWNLOAD_URL, { token: 't', id: 7 }), '/api/admin/download/expenses?id=7&token=t'],
    [fetched('user', at.DOWNLOAD_OVERVIEW_URL, { token: 't' }), '/api/user/download/monthly/activity?token=t'],
    [
      fetched('admin', at.DOWNLOAD_BILLS_URL, { is_regular: 0, ...period }),
      `/api/admin/download/bills?${inPeriod}&is_regular=0`,
    ],
    [
      fetched('admin', at.DOWNLOAD_BILLS_URL, { bill_id: '[4,5]', wing_id: 2, ...period }),
      `/api/admin/download/bills?${inPeriod}&wing_id=2&bill_id=%5B4%2C5%5D`,
    ],
    [
      fetched('admin', at.RECEIPT_DOWNLOAD_PRINT_PDF_URL, { unit_arr: '[9]', ...period }),
      `/api/admin/bills/paid/summary/download/all/prints?${inPeriod}&unit_arr=%5B9%5D`,
    ],
    [
      fetched('user', at.RECEIPT_DOWNLOAD_PRINT_PDF_URL, {
        status_id: 2,
        generated_bill_id: 3,
        token: 't',
        bill_id: 1,
      }),
      '/api/user/bills/paid/summary/download/all/prints?bill_id=1&token=t&generated_bill_id=3&status_id=2',
    ],
    [
      fetched('user', at.PAYTM_PAYMENT_URL, { amount: 10.5, token: 'a&b=c' }),
      '/paytm/payment/request?token=a%26b%3Dc&amount=10.5',
    ],
  ].map(([address, path]) => [address, `https://api.test${path}`]),
  'pictures and pages': [
    [`${at.VISITOR_IMAGE_URL}/face.png`, 'https://storage.test/face.png'],
    [at.VEHICLE_IMAGE_URL.visitor, 'https://storage.test'],
    [at.VEHICLE_IMAGE_URL.admin, 'https://api.test/uploads/visitor/vehicle/'],
    [at.DOCUMENT_UPLOAD_URL, 'https://storage.test/'],
    [at.MANUAL_URL, 'https://api.test//admin.pdf'],
  ],
};

for (const [what, table] of Object.entries(addresses))
  test(`addresses: ${what}`, () => {
    for (const [address, expected] of table) assert.equal(address, expected);
  });
