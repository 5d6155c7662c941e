import { adminMay } from '../../protocol/permissions.ts';
import { APARTMENT_DETAILS_URL, APARTMENT_UPDATE_URL } from '../../protocol/society/societies.ts';
import { answer } from '../core/answer.ts';
import { dropFile, keepFile } from '../core/files.ts';
import { email, needed, phone, text } from '../core/read.ts';
import { societyRecord } from '../core/societies.ts';

const folder = '/uploads/apartment/';

answer(['admin', 'user'], APARTMENT_DETAILS_URL, {}, ({ db, society }) => ({ data: societyRecord(db, society) }));

answer('admin', APARTMENT_UPDATE_URL, { permission: adminMay.editSociety }, ({ ask, db, society }) => {
  const picture = keepFile(db, folder, ask.image);
  if (picture) dropFile(db, folder, society.image);
  const image = picture || society.image;
  db.update('societies', society.id, {
    image,
    name: needed(ask.name, 'Name', 100),
    register_no: text(ask.register_no, 'Society Register No.', 60),
    address: needed(ask.address, 'Address', 500),
    billing_name: text(ask.billing_name, 'Billing Name', 100),
    billing_email: email(ask.billing_email, 'Billing Email'),
    billing_mobile: phone(ask.billing_mobile),
    billing_address: text(ask.billing_address, 'Billing Address', 500),
    gst_number: text(ask.gst_number, 'GST Number', 30),
  });
  return { message: 'Building info saved.', image };
});
