import { useMemo, useState } from 'react';
import { MEMBER_MULTIPLE_OWNER_SAVE, type Member } from '../../protocol/society/members.ts';
import { gridStatus, type ByUnit, type UnitEntry, type UnitShown } from '../../protocol/unit-status.ts';
import type { UnitLegend, Wing } from '../../protocol/units.ts';
import { FootButton } from '../common/blocks/form.tsx';
import { Frame } from '../common/blocks/screen.tsx';
import type { ScreenProps } from '../common/navigation/navigation.tsx';
import { useAction } from '../common/requests/loading.ts';
import { UnitGrid } from '../common/society/unit-grid.tsx';

type Params = {
  data: Pick<Member, 'id' | 'flat_number' | 'version'>;
  wings: Wing[];
  /** Who has which unit. */
  members: ByUnit<UnitEntry>;
  legend: UnitLegend[];
};

/** Marks every unit that belongs to one owner. Only a notification opens it. */
export function AdminMemberMultipleOwner({ navigation, route }: ScreenProps<Params>) {
  const { data: owner, wings = [], members = {}, legend = [] } = route.params;
  const [units, setUnits] = useState<ByUnit<UnitEntry & { unit_id?: number }>>(members);
  const withOwner = useMemo(
    () => [
      ...legend,
      { id: gridStatus.chosen, name: owner?.flat_number ?? '', box_bg_color: '#7d66c4', box_depth_color: '#6b59a8' },
    ],
    [legend, owner],
  );
  const save = useAction(MEMBER_MULTIPLE_OWNER_SAVE, {
    title: 'Owner',
    done: () => navigation.exitTo('MemberList'),
  });
  if (!owner) return <Frame title="Owner" />;

  const change = ({ id }: UnitShown) => {
    const { [`unit_${id}`]: before, ...others } = units;
    setUnits(before ? others : { ...others, [`unit_${id}`]: { unit_id: id, user_id: owner.id } });
  };
  return (
    <Frame
      title="Owner"
      saving={save.busy}
      footer={
        <FootButton
          text="Save"
          busy={save.busy}
          onPress={() => save.run({ id: owner.id, version: owner.version, unit: units })}
        />
      }
    >
      <UnitGrid
        view="members_multiple_owner"
        owner_id={owner.id}
        wings={wings}
        selected_unit={units}
        legend={withOwner}
        onUnit={change}
      />
    </Frame>
  );
}

export { AdminMemberMultipleOwner as AdminGroupBillManageUnitView };
