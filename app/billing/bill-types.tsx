import { useState } from 'react';
import { Text } from 'react-native';
import {
  BILL_TYPE_DELETE_URL,
  BILL_TYPE_LIST_URL,
  BillTypeStatus,
  scheduleSentence,
  type BillType,
} from '../../protocol/billing/bill-forms.ts';
import type { Figure } from '../../protocol/billing/item-templates.ts';
import { ActionCard } from '../common/blocks/action-card.tsx';
import { ListScreen, Row } from '../common/blocks/list.tsx';
import { Tabs } from '../common/blocks/tabs.tsx';
import type { ScreenProps } from '../common/navigation/navigation.tsx';
import { confirm } from '../common/requests/alerts.ts';
import { useAction, useLoad } from '../common/requests/loading.ts';
import { listOf } from '../common/requests/responses.ts';
import { useTheme } from '../common/theme/role.tsx';
import { isOn } from './records.ts';

const template = { noun: 'Template', status: BillTypeStatus.template, action: 'Create Bill', icon: 'plus' } as const;

const tabs = {
  Schedules: { ...template, rows: 'schedules', message: 'message_schedule', action: 'Update', icon: 'pencil' },
  'Create Bill': { ...template, rows: 'templates', message: 'message_template' },
  Draft: { ...template, rows: 'draft', message: 'message_draft', noun: 'Draft', status: BillTypeStatus.draft },
} as const;
type Tab = keyof typeof tabs;

/** So many tenths of the row, on a translucent ground. */
const share = (flexGrow: number, color: string) => ({ flexGrow, flexBasis: 0, backgroundColor: `${color}22` });

type Params = {
  is_regular?: Figure;
  navigate_name?: 'GenerateBill' | 'GroupGenerateBill';
  navigate_schedule?: 'GenerateBillSchedule';
};

export function AdminBillTypes({ navigation, route }: ScreenProps<Params>) {
  const theme = useTheme();
  const { is_regular = 1, navigate_schedule = 'GenerateBillSchedule' } = route.params;
  const { navigate_name = isOn(is_regular) ? 'GenerateBill' : 'GroupGenerateBill' } = route.params;
  const names = (Object.keys(tabs) as Tab[]).slice(isOn(is_regular) ? 0 : 1);
  const [chosen, choose] = useState(names[0]);
  const { rows, message, noun, status, action, icon } = tabs[chosen];
  const form = chosen === 'Schedules' ? navigate_schedule : navigate_name;
  const types = useLoad(BILL_TYPE_LIST_URL, { is_regular });
  const remove = useAction(BILL_TYPE_DELETE_URL, { title: 'Bill Types' });

  function row(data: BillType) {
    const title = (chosen === 'Draft' ? data.name : data.template_name) || 'Untitled';
    const open = () => navigation.navigate(form, { data });
    const onDelete = async () => {
      if (await confirm(noun, `Are you sure?\nThis will delete ${noun.toLowerCase()} only.`))
        await remove.run({ id: data.id, status });
    };
    const sentence = scheduleSentence(data);
    return (
      <ActionCard
        name={title}
        actions={[
          { text: action, icon, onPress: open, style: share(7, theme.credit_color) },
          { text: 'Delete', icon: 'trash', onPress: onDelete, destructive: true, style: share(3, theme.debit_color) },
        ]}
      >
        <Row onPress={open}>
          <Text style={theme.cardTitle}>{title}</Text>
          {!!sentence && <Text style={theme.caption}>{sentence}</Text>}
        </Row>
      </ActionCard>
    );
  }
  return (
    <ListScreen
      title="Bill Types"
      background="shaded"
      load={types}
      busy={remove.busy}
      above={<Tabs names={names} chosen={chosen} onChoose={choose} />}
      rows={listOf(types.response?.[rows])}
      message={types.response?.[message] ?? ''}
      onAdd={chosen === 'Draft' ? undefined : () => navigation.navigate(form, { data: {}, is_regular })}
      row={row}
    />
  );
}
