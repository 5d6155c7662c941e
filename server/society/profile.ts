import { adminMay } from '../../protocol/permissions.ts';
import { APARTMENT_DETAILS_URL, APARTMENT_UPDATE_URL, profileFields } from '../../protocol/society/societies.ts';
import { deleteFile, storeFile } from '../core/documents/files.ts';
import { answer } from '../core/requests/answer.ts';
import { email, phone, required, text } from '../core/requests/read.ts';
import { edits, withVersion } from '../core/requests/versions.ts';
import { Societies } from '../core/society/records.ts';
import { societyRecord } from '../core/society/societies.ts';

const folder = '/uploads/apartment/';

answer('admin', APARTMENT_DETAILS_URL, {}, ({ db, society }) => ({
  data: withVersion(societyRecord(db, society), profileFields),
}));
answer('user', APARTMENT_DETAILS_URL, {}, ({ db, society }) => ({ data: societyRecord(db, society) }));

answer('admin', APARTMENT_UPDATE_URL, { permission: adminMay.editSociety }, call => {
  const { body, db, society } = call;
  const picture = storeFile(db, folder, body.image);
  if (picture) deleteFile(db, folder, society.image);
  const image = picture || society.image;
  const changes = edits(call, society, {
    name: required(body.name, 'Name', 100),
    register_no: text(body.register_no, 'Society Register No.', 60),
    address: required(body.address, 'Address', 500),
    billing_name: text(body.billing_name, 'Billing Name', 100),
    billing_email: email(body.billing_email, 'Billing Email'),
    billing_mobile: phone(body.billing_mobile),
    billing_address: text(body.billing_address, 'Billing Address', 500),
    gst_number: text(body.gst_number, 'GST Number', 30),
  });
  db.update(Societies, society.id, { ...changes, image });
  return { message: 'Building info saved.', image };
});
