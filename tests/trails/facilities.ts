import { PROPERTY_BOOKING_LIST_URL } from '../../protocol/facilities/bookings.ts';
import { DOCUMENT_LIST_URL } from '../../protocol/facilities/documents.ts';
import { request, type Trail } from '../trails.ts';

const books = [
  { id: 1, name: 'Main' },
  { id: 2, name: 'Repairs' },
];

async function aPendingBooking() {
  const { data } = await request('admin', PROPERTY_BOOKING_LIST_URL, { start_date: '', end_date: '' });
  return { data: data.find(({ status_name }) => status_name === 'Pending'), balancesheet: books };
}

const aDocument = async () => ({ data: (await request('admin', DOCUMENT_LIST_URL, {})).data[0] });

export const trails: Trail[] = [
  { role: 'admin', from: 'AdminPropertyList', steps: [/^Community Hall/, 'Menu', 'Edit'] },
  { role: 'admin', from: 'AdminPropertyList', steps: [/^Community Hall/, 'Book Now', /^701 /] },
  { role: 'admin', from: 'AdminPropertyBookingAll', steps: [/Guest Room/] },
  { role: 'admin', from: 'AdminPropertyBookingConfirm', params: aPendingBooking },
  { role: 'admin', from: 'AdminPropertyBookingCancel', params: aPendingBooking },
  { role: 'user', from: 'UserPropertyList', steps: [/^Community Hall/, 'Book Now'] },
  { role: 'user', from: 'UserPropertyBookingAll', steps: [/Confirmed/] },
  { role: 'admin', from: 'AdminNumberDirectory', steps: [/^Police/, 'Menu', 'Edit'] },
  { role: 'admin', from: 'AdminVendorList', steps: [/^Anil Shah/, 'Menu', 'Edit'] },
  { role: 'user', from: 'UserVendorList', steps: [/^Anil Shah/] },
  { role: 'admin', from: 'AdminDocumentTab', steps: [/^Bye-laws/, 'Menu', 'Edit'] },
  { role: 'admin', from: 'AdminAllUserDocumentList', steps: [/^701 /, 'Add'] },
  { role: 'admin', from: 'AdminUserDocumentView', params: aDocument },
  { role: 'user', from: 'UserDocumentList', steps: [/^Bye-laws/] },
  { role: 'admin', from: 'ClassifiedList', steps: [/^Covered parking/, "I'm Interested"] },
  { role: 'admin', from: 'MyClassifiedList', steps: [/^Three-seater/, 'Menu', 'Edit'] },
  { role: 'admin', from: 'MyClassifiedList', steps: ["I'm Interested", /^Nisha/] },
  { role: 'admin', from: 'GlobalSearch', steps: [['Search', 'a'], 'Search'] },
];
