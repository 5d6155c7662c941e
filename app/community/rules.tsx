import { RULE_DELETE_URL, RULE_LIST_URL, RULE_SAVE_URL, type SocietyRule } from '../../protocol/community/rules.ts';
import { adminMay } from '../../protocol/permissions.ts';
import { assign_empty } from '../../protocol/values.ts';
import { DetailsPage, Facts } from '../common/blocks/details.tsx';
import { FormPage, TextField, useForm } from '../common/blocks/form.tsx';
import { ListScreen, Row } from '../common/blocks/list.tsx';
import type { ScreenProps } from '../common/navigation/navigation.tsx';
import { useAction, useLoad, useMarksRead, useRow } from '../common/requests/loading.ts';
import { rowsOf } from '../common/requests/responses.ts';
import { useRights } from '../common/requests/session.ts';
import { deleteQuestion, EditMenu } from '../common/society/edit-menu.tsx';
import { useRole } from '../common/theme/role.tsx';
import { Paragraph } from './announcement-blocks.tsx';

export function RuleList({ navigation }: ScreenProps) {
  const isAdmin = useRole() === 'admin';
  const { isDenied } = useRights();
  const load = useLoad(RULE_LIST_URL, {});
  useMarksRead(load);
  const mayAdd = isAdmin && !isDenied(adminMay.addRule);
  return (
    <ListScreen
      title={isAdmin ? 'Rule' : 'Rules'}
      load={load}
      rows={rowsOf(load.response ?? {}).map((rule, index) => ({ id: rule.id, rule, number: index + 1 }))}
      onAdd={mayAdd ? () => navigation.navigate('RuleManage', { data: {} }) : undefined}
      row={({ rule, number }) => (
        <Row onPress={isAdmin ? () => navigation.navigate('RuleView', { data: rule }) : undefined}>
          <Paragraph text={`${number}. ${assign_empty(rule.rules)}`} />
        </Row>
      )}
    />
  );
}

export function AdminRuleView({ navigation, route }: ScreenProps<{ data: SocietyRule }>) {
  const rule = useRow(route.params.data, RULE_LIST_URL, {});
  const remove = useAction(RULE_DELETE_URL, {
    title: 'Rule',
    question: deleteQuestion,
    done: () => navigation.exitTo('RuleList'),
  });
  const menu = (
    <EditMenu
      edit={[adminMay.editRule, () => navigation.navigate('RuleManage', { data: rule })]}
      remove={[adminMay.deleteRule, () => remove.run(rule)]}
    />
  );
  return (
    <DetailsPage title="Rule" busy={remove.busy} right={menu}>
      <Facts facts={[{ value: <Paragraph text={assign_empty(rule.rules)} /> }]} />
    </DetailsPage>
  );
}

export function AdminRuleManage({ navigation, route }: ScreenProps<{ data?: Partial<SocietyRule> }>) {
  const form = useForm(route.params.data ?? {});
  const save = useAction(RULE_SAVE_URL, { title: 'Rules', done: () => navigation.exitTo('RuleList') });
  return (
    <FormPage
      title={form.values.id ? 'Update Rules' : 'Add Rules'}
      busy={save.busy}
      onSave={() => save.run(form.values)}
    >
      <TextField label="Rule" kind="lines" {...form.of('rules')} />
    </FormPage>
  );
}
