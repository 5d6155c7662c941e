import type { Place } from '../../protocol/society/societies.ts';
import { Picker } from './choices.tsx';
import { listOf } from './responses.ts';

type Field = { options?: Place[]; value?: number | string; onChange: (id: number) => void };

/** A form's "State" and "City". Choosing a state must empty the city and load that state's cities. */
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
