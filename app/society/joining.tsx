import { useState, type ComponentProps } from 'react';
import { Text } from 'react-native';
import {
  SOCIETY_APP_CODE_SUBMIT_URL,
  SOCIETY_JOIN_REQUEST_URL,
  type SocietyLookup,
} from '../../protocol/society/societies.ts';
import type { UnitShown } from '../../protocol/unit-status.ts';
import { unitName, unitStatus, type Wing } from '../../protocol/units.ts';
import { FormPage, TextField } from '../common/blocks/form.tsx';
import { Empty, Frame, type FrameProps } from '../common/blocks/screen.tsx';
import type { ScreenProps } from '../common/navigation/navigation.tsx';
import { confirm } from '../common/requests/alerts.ts';
import { useAction } from '../common/requests/loading.ts';
import { UnitGrid } from '../common/society/unit-grid.tsx';
import { useTheme } from '../common/theme/role.tsx';
import { MemberTypeDialog } from './member-type-dialog.tsx';

export function SocietyJoin({ navigation }: ScreenProps) {
  const lookup = useAction(SOCIETY_APP_CODE_SUBMIT_URL, {
    title: 'App Code',
    silent: true,
    readOnly: true,
    done: ({ data }) => navigation.navigate('SocietyUnit', { data }),
  });
  return <CodeForm title="Join Building" lookup={lookup} field={{ kind: 'digits', max: 10 }} />;
}

type CodeFormProps = Pick<FrameProps, 'title' | 'onBack'> & {
  lookup: { busy: boolean; run: (body: { app_code: string }) => void };
  field: Pick<ComponentProps<typeof TextField>, 'kind' | 'max' | 'placeholder'>;
};

/** Asks for the joining code. */
export function CodeForm({ lookup, field, ...frame }: CodeFormProps) {
  const theme = useTheme();
  const [app_code, setCode] = useState('');
  const submit = () => lookup.run({ app_code });
  return (
    <FormPage {...frame} saveText="Submit" busy={lookup.busy} onSave={submit}>
      <Text style={theme.cardTitle}>Get Your Building code from your building Administator.</Text>
      <TextField label="Enter Code" {...field} value={app_code} onChange={setCode} onSubmit={submit} />
    </FormPage>
  );
}

const title = 'Select Your Unit';
type Home = { unit: UnitShown; wing: Wing };

/** The society's unit grid, on which the person picks their unit and sends a join request. */
export function SocietyUnit({ navigation, route }: ScreenProps<{ data: SocietyLookup }>) {
  const { app, wings = [], legend = [], selected_unit = {} } = route.params.data ?? {};
  const [rented, setRented] = useState<Home>();
  const join = useAction(SOCIETY_JOIN_REQUEST_URL, {
    title,
    done: () => navigation.exitTo('SocietyAll'),
  });

  const submit = async ({ unit, wing }: Home, unit_status: number) => {
    if (!(await confirm(title, `Is ${unitName(wing, unit)} your house?`))) return;
    setRented(undefined);
    await join.run({ id: unit.id!, app_code: app!.code, unit_status });
  };

  return (
    <Frame title="Wings" busy={join.busy}>
      {app?.id && wings.length ? (
        <UnitGrid
          type={app.type}
          wings={wings}
          legend={legend}
          selected_unit={selected_unit}
          view="members"
          onUnit={(unit, wing) =>
            unit.status === unitStatus.rented ? setRented({ unit, wing }) : submit({ unit, wing }, unit.status)
          }
        />
      ) : (
        <Empty text="This society has no units yet." />
      )}
      {rented && (
        <MemberTypeDialog
          entry={selected_unit[`unit_${rented.unit.id}`]}
          onChoose={unit_status => submit(rented, unit_status)}
          onClose={() => setRented(undefined)}
        />
      )}
    </Frame>
  );
}
