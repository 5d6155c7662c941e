import { Text } from 'react-native';
import {
  BILL_ITEM_SAVE_URL,
  BILL_TYPE_ITEM_LIST_URL,
  type BillItemTemplate,
  type Figure,
  type PriceType,
} from '../../protocol/billing/item-templates.ts';
import { priceType } from '../../protocol/money/kinds.ts';
import { uncheckedRoute, type RouteName } from '../../protocol/routes.ts';
import { same } from '../../protocol/values.ts';
import { Section } from '../common/blocks/cards.tsx';
import { Picker, withSelect } from '../common/blocks/choices.tsx';
import { FormPage, useForm } from '../common/blocks/form.tsx';
import { ListScreen, Row } from '../common/blocks/list.tsx';
import type { ScreenProps } from '../common/navigation/navigation.tsx';
import { useAction, useLoad } from '../common/requests/loading.ts';
import { useTheme } from '../common/theme/role.tsx';
import { asTexts, LimitFields, NameFields, PriceFields } from './line-form.tsx';
import { withId } from './records.ts';

/** By the `page_name` of the screen that asks for a line: the line form that opens, and where the line goes. */
const roads: Record<string, [form: RouteName, bill: RouteName] | undefined> = {
  generate_bill: ['BillItemManage', 'GenerateBill'],
  schedule_generate_bill: ['BillItemManage', 'GenerateBillSchedule'],
  group_generate_bill: ['BillItemManage', 'GroupGenerateBill'],
  generate_edit_bill: ['BillItemManage', 'GenerateEditBill'],
  group_generate_edit_bill: ['BillItemManage', 'GroupGenerateEditBill'],
  unit_generate_new_bill: ['BillItemUnitManage', 'GenerateBillUnitNew'],
};

type ListParams = { balancesheet_id: Figure; page_name?: string; bill?: object; unit_details?: object };

export function AdminBillItemLists({ navigation, route }: ScreenProps<ListParams>) {
  const theme = useTheme();
  const { balancesheet_id, page_name = '', bill, unit_details } = route.params;
  const templates = useLoad(BILL_TYPE_ITEM_LIST_URL, { balancesheet_id, is_regular: 1 });
  const { category, ledger_accounts } = templates.response ?? {};
  const [lineForm, navigate_name] = roads[page_name] ?? ['BillItemUnitManage', 'InvoiceAllItemEdit'];
  const passed = { category, ledger_accounts, bill, unit_details, navigate_name, page_name: 'item_template' };
  return (
    <ListScreen
      title="Items"
      alertTitle="Item Types"
      load={templates}
      onAdd={templates.response && (() => navigation.navigate('BillItemCreate', { data: {}, category }))}
      row={template => (
        <Row
          onPress={() =>
            navigation.navigate(uncheckedRoute(lineForm), { ...passed, data: { ...template, balancesheet_id } })
          }
        >
          <Text style={theme.cardTitle}>{template.name}</Text>
          <Text style={theme.caption}>{withId(category, template.type)?.name}</Text>
        </Row>
      )}
    />
  );
}

type Template = Partial<BillItemTemplate>;
const newTemplate = { is_minimum: 0, is_free: 0, type: '', desc: '', free_usage_amount: '' };

export function AdminBillItemCreate({ navigation, route }: ScreenProps<{ data?: Template; category?: PriceType[] }>) {
  const theme = useTheme();
  const { data = {}, category } = route.params;
  const isStored = 'amount' in data;
  const title = isStored ? 'Update Bill Item' : 'Add Bill Item';
  const form = useForm(asTexts<Template>(isStored ? data : newTemplate, ['amount', 'rent_amount', 'closed_amount']));
  const save = useAction(BILL_ITEM_SAVE_URL, { title, silent: true, done: () => navigation.backTo('BillItemLists') });
  const type = withId(category, form.values.type);
  return (
    <FormPage title={title} background="shaded" busy={save.busy} onSave={() => save.run(form.values)}>
      <Section>
        <NameFields form={form} />
      </Section>
      <Section>
        <Picker label="Type" options={withSelect(category)} {...form.of('type')} />
        {type && (
          <Text role="heading" style={[theme.main_title, { color: theme.primary }]}>
            {type.help_text}
          </Text>
        )}
        {!!form.values.type && <PriceFields form={form} category={category} />}
      </Section>
      {same(form.values.type, priceType.metered) && <LimitFields form={form} wording="template" />}
    </FormPage>
  );
}
