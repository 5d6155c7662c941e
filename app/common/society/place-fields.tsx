import { useState } from 'react';
import { GET_CITY_LISTS, type ChosenPlace, type Place } from '../../../protocol/society/societies.ts';
import { Picker } from '../blocks/choices.tsx';
import { useLoad } from '../requests/loading.ts';
import { listOf } from '../requests/responses.ts';

type Field = { options?: Place[]; value?: number | string; onChange: (id: number) => void };
type CityKey = 'selectedItems' | 'selectedCity';
type Chosen<Value> = Partial<Record<'selectedState' | CityKey, Value>>;
type PlaceForm = { values: Chosen<ChosenPlace>; set: (change: Chosen<number[]>) => void };

/**
 * Loads the states and the chosen state's cities for `PlaceFields`. The request carries the whole form, but only choosing
 * a state sends it again, then with `extra`. `loadFor` is for a form that is given other values.
 */
export function usePlaces({ values, set }: PlaceForm, cityKey: CityKey, extra?: object) {
  const [body, loadFor] = useState(values);
  const load = useLoad(GET_CITY_LISTS, body);
  const state: Field = {
    options: load.response?.states,
    value: values.selectedState?.[0],
    onChange(id) {
      const change = { selectedState: [id], [cityKey]: [] };
      set(change);
      loadFor({ ...values, ...change, ...extra });
    },
  };
  const city: Field = {
    options: load.stale ? [] : load.response?.cities,
    value: values[cityKey]?.[0],
    onChange: id => set({ [cityKey]: [id] }),
  };
  return { load, loadFor, state, city };
}

/** A form's "State" and "City". */
export const PlaceFields = ({ state, city }: { state: Field; city: Field }) => (
  <>
    {Object.entries({ State: state, City: city }).map(([label, { options, value, onChange }]) => (
      <Picker
        key={label}
        label={label}
        placeholder={`Select ${label}`}
        options={listOf(options)}
        value={value}
        onChange={onChange}
      />
    ))}
  </>
);
