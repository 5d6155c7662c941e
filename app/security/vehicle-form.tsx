import { useState } from 'react';
import {
  VEHICLE_DELETE_URL,
  VEHICLE_REQUIRED_DROPDOWN_URL,
  VEHICLE_SAVE_URL,
  type Vehicle,
} from '../../protocol/security/vehicles.ts';
import { unitName } from '../../protocol/units.ts';
import { assign_empty } from '../../protocol/values.ts';
import { Picker } from '../common/blocks/choices.tsx';
import { FormPage, Heading, TextField, useForm } from '../common/blocks/form.tsx';
import { IconButton } from '../common/blocks/press.tsx';
import { Frame, Waiting } from '../common/blocks/screen.tsx';
import type { ScreenProps } from '../common/navigation/navigation.tsx';
import { useAction, useLoad } from '../common/requests/loading.ts';
import { listOf } from '../common/requests/responses.ts';
import { deleteQuestion } from '../common/society/edit-menu.tsx';
import { UnitGrid } from '../common/society/unit-grid.tsx';
import { useRole } from '../common/theme/role.tsx';

type Params = {
  data?: Partial<Vehicle>;
  /** The wing that the unit grid opens on. */
  wing_id?: number;
  /** `data` is a unit's row of the register, not a vehicle: a new one is added to that unit. */
  screen?: 'UnitView';
};

/** Adds, changes or deletes a vehicle. The committee first chooses the unit of a new one; a resident's is their own. */
export function VehicleManage({ navigation, route }: ScreenProps<Params>) {
  const { data = {}, wing_id, screen } = route.params;
  const isCommittee = useRole() === 'admin';
  const isForUnit = isCommittee && screen === 'UnitView';
  const vehicle = isForUnit ? {} : data;
  const { id } = vehicle;
  const title = id ? 'Update Vehicle' : 'Add Vehicle';
  const [unit, setUnit] = useState(data.id ? { id: data.unit_id, name: data.show_number } : undefined);
  const load = useLoad(VEHICLE_REQUIRED_DROPDOWN_URL, {});
  const { vehicle_type: types, wings, legend } = load.response?.data ?? {};
  const form = useForm({
    vt_id: vehicle.vt_id,
    number: assign_empty(vehicle.number),
    parking_allotment: assign_empty(vehicle.parking_allotment),
    note: assign_empty(vehicle.note),
  });
  const done = () =>
    isForUnit ? navigation.backTo('UnitVehicle') : navigation.exitTo(isCommittee ? 'VehicleList' : 'MyVehicle');
  const save = useAction(VEHICLE_SAVE_URL, { title, done });
  const remove = useAction(VEHICLE_DELETE_URL, { title: 'Vehicle', question: deleteQuestion, done });

  if (isCommittee && !unit)
    return (
      <Frame title={title} load={load}>
        {load.response ? (
          <UnitGrid
            wings={listOf(wings)}
            legend={listOf(legend)}
            wing_id={wing_id}
            onUnit={(chosen, wing) => setUnit({ id: chosen.id, name: unitName(wing, chosen) })}
          />
        ) : (
          <Waiting load={load} />
        )}
      </Frame>
    );

  const { vt_id, number, ...committeeFields } = form.values;
  const vehicle_type = vt_id || listOf(types).at(0)?.id || '';
  const onSave = () =>
    save.run({
      number,
      id: id ?? '',
      version: vehicle.version,
      sticker_number: assign_empty(vehicle.sticker_number),
      vehicle_type,
      ...(isCommittee && { name: '', mobile: '', address: '', unit_id: unit?.id, ...committeeFields }),
    });
  return (
    <FormPage
      title={title}
      load={load}
      right={!!id && !remove.busy && <IconButton icon="trash" label="Delete" onPress={() => remove.run({ id })} />}
      busy={save.busy}
      onSave={onSave}
    >
      {isCommittee && <Heading text={`Flat Number : ${assign_empty(unit?.name)}`} />}
      <Picker label="Type" options={listOf(types)} value={vehicle_type} onChange={vt_id => form.set({ vt_id })} />
      <TextField
        label="Vehicle Number (Ex. AB12CD1234)"
        kind="capitals"
        note={isCommittee ? undefined : 'Kindly enter full vehicle number. ex AB12CD1234'}
        {...form.of('number')}
      />
      {isCommittee && (
        <>
          <TextField label="Parking Allotment (optional)" kind="capitals" {...form.of('parking_allotment')} />
          <TextField label="Note (optional)" kind="capitals" {...form.of('note')} />
        </>
      )}
    </FormPage>
  );
}
