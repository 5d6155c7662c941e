import { useState } from 'react';
import {
  codePlaceholder,
  GATEPASS_DOWNLOAD_URL,
  GATEPASS_LIST_URL,
  type GatePass,
  type PassOptions,
} from '../../protocol/security/gate-passes.ts';
import type { StaffMember } from '../../protocol/security/staff.ts';
import { assign_empty } from '../../protocol/values.ts';
import { ActionCard } from '../common/blocks/action-card.tsx';
import { ListScreen } from '../common/blocks/list.tsx';
import { useNavigation, type ScreenProps } from '../common/navigation/navigation.tsx';
import { share_content, useAddress } from '../common/requests/downloads.ts';
import { useLoad } from '../common/requests/loading.ts';
import { PassRow, PassStamp } from '../common/society/passes.tsx';
import { call } from '../platform/phone.ts';

export function GatePassList({ navigation }: ScreenProps) {
  return <Passes filter={{}} onAdd={options => navigation.navigate('GatePassManage', { data: {}, ...options })} />;
}

/** The passes of one daily helper. */
export function UserGatePassStaff({ navigation, route }: ScreenProps<{ data: StaffMember }>) {
  const data = { ...route.params.data, is_staff: 1, staff_id: route.params.data.id };
  return <Passes filter={data} onAdd={() => navigation.navigate('GatePassStaffManage', { data })} />;
}

type PassesProps = { filter: { is_staff?: number; staff_id?: number }; onAdd: (options: PassOptions) => void };

function Passes({ filter, onAdd }: PassesProps) {
  const { navigate } = useNavigation();
  const load = useLoad(GATEPASS_LIST_URL, filter);
  const pictureAddress = useAddress(GATEPASS_DOWNLOAD_URL);
  const [isSharing, setSharing] = useState(false);
  const { type, purpose, share_text } = load.response ?? {};

  const share = async ({ id, name, code }: GatePass) => {
    const message = assign_empty(share_text).replace(codePlaceholder, code);
    setSharing(true);
    await share_content({ title: name, subject: name, message, url: pictureAddress({ id }) }).finally(() =>
      setSharing(false),
    );
  };
  return (
    <ListScreen
      title="Gate Pass"
      background="shaded"
      load={load}
      busy={isSharing}
      onAdd={load.response && (() => onAdd({ type, purpose }))}
      row={(pass: GatePass) => (
        <ActionCard
          name={pass.name}
          actions={[
            { text: 'Call', icon: 'phone', onPress: () => call(pass.contact) },
            { text: 'Share', icon: 'share-alt', onPress: () => share(pass) },
          ]}
        >
          <PassRow
            pass={pass}
            right={<PassStamp pass={pass} />}
            onPress={() => navigate('GatePassView', { data: pass, type, purpose })}
          />
        </ActionCard>
      )}
    />
  );
}
