import { test } from 'node:test';
import type { ApiResponse, Endpoint, ListResponse } from '../../protocol/endpoint.ts';
import { CLASSIFIED_SAVE_URL, MY_CLASSIFIED_LIST_URL } from '../../protocol/facilities/classifieds.ts';
import { NUMBER_DIRECTORY_LIST_URL, NUMBER_DIRECTORY_SAVE_URL } from '../../protocol/facilities/directory.ts';
import { DOCUMENT_LIST_URL, DOCUMENT_SAVE_URL } from '../../protocol/facilities/documents.ts';
import { PROPERTY_LIST_URL, PROPERTY_SAVE_URL } from '../../protocol/facilities/resources.ts';
import { VENDOR_LIST_URL, VENDOR_SAVE_URL } from '../../protocol/facilities/vendors.ts';
import { checkOldForm } from '../testing-forms.ts';
import { openSociety } from './facilities.testing.ts';

test('an old form of what a society shares undoes nothing', async () => {
  const { as, chair, ravi } = openSociety();
  const check = async <Row extends object>(
    list: Endpoint<{}, ListResponse<Row>>,
    save: Endpoint,
    entry: object,
    changes: Partial<Row>,
  ) => {
    await as(chair, save, entry);
    await checkOldForm(
      async () => (await as(chair, list)).data[0],
      form => as(chair, save, form),
      changes,
    );
  };
  await check(
    PROPERTY_LIST_URL,
    PROPERTY_SAVE_URL,
    { name: 'Hall', amount: '2500.50' },
    {
      name: 'Big hall',
      notes: 'With a kitchen',
      amount: 3000,
    },
  );
  await check(
    NUMBER_DIRECTORY_LIST_URL,
    NUMBER_DIRECTORY_SAVE_URL,
    { name: 'Fire', number: '101' },
    {
      name: 'Fire brigade',
      number: '112',
    },
  );
  await check(
    VENDOR_LIST_URL,
    VENDOR_SAVE_URL,
    { category_id: 1, name: 'Rita', contact: '9400000001' },
    {
      category_id: 2,
      name: 'Rita Rao',
      company_name: 'Rao & Co',
      description: 'Wiring',
      contact: '9400000002',
      address: 'MG Road',
      email: 'rita@example.com',
    },
  );
  const minutes = { name: 'Minutes', category_id: 2, attachment: new File(['%PDF-1.4'], 'minutes.pdf') };
  await as(chair, DOCUMENT_SAVE_URL, minutes);
  await checkOldForm(
    async () => {
      const [{ attachment: _, ...form }] = (await as(chair, DOCUMENT_LIST_URL)).data;
      return form;
    },
    form => as(chair, DOCUMENT_SAVE_URL, form),
    {
      name: 'Minutes of March',
      notes: 'Signed',
      category_id: 3,
      is_public: 1,
      is_expired: 1,
      expired_date: '2028-01-01',
    },
  );

  const sofa = { type_id: 1, category_id: 1, name: 'Sofa', price: '900', selectedState: 27, selectedItems: '' };
  await as(ravi, CLASSIFIED_SAVE_URL, sofa);
  await checkOldForm(
    async () => {
      const [post] = (await as(ravi, MY_CLASSIFIED_LIST_URL)).data;
      return { ...post, selectedState: post.state_id, selectedItems: post.city_id };
    },
    (form): Promise<ApiResponse> => as(ravi, CLASSIFIED_SAVE_URL, form),
    {
      type_id: 2,
      category_id: 2,
      name: 'Fan',
      desc: 'Quiet',
      price: 800,
      is_negotiable: 1,
      is_apartment: 1,
      selectedState: 29,
      selectedItems: 29002,
      area: 'Gokulam',
      address: '4th Main',
    },
  );
});
