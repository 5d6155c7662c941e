import {
  paymentTypeKind,
  PG_SETTING_SAVE_URL,
  PG_SETTING_URL,
  type PaymentType,
} from '../../protocol/collection/payments.ts';
import type { Versioned } from '../../protocol/endpoint.ts';
import { check_not_empty, same } from '../../protocol/values.ts';
import { Section } from '../common/blocks/cards.tsx';
import { FootButton, useLoadedForm } from '../common/blocks/form.tsx';
import { Page } from '../common/blocks/screen.tsx';
import { SwitchField } from '../common/blocks/switch.tsx';
import type { ScreenProps } from '../common/navigation/navigation.tsx';
import { showMessage } from '../common/requests/alerts.ts';
import { useAction, useLoad } from '../common/requests/loading.ts';
import { listOf } from '../common/requests/responses.ts';
import { PaymentPicture } from './payment-picture.tsx';

type PaymentSwitches = Versioned & Record<string, string | number | undefined>;

export function AdminPGSettings({ navigation }: ScreenProps) {
  const title = 'Payment Gateway settings';
  const load = useLoad(PG_SETTING_URL, {});
  const { data, len, pg_settings: sent, pg_provider, version: sentVersion } = load.response ?? {};
  const types = listOf(data);
  const stored = Number(len) > 0 ? sent : undefined;
  const defaults = Object.fromEntries(types.map(({ id, is_default }) => [`md${id}`, is_default]));
  const form = useLoadedForm<PaymentSwitches>({ ...defaults, ...stored, version: sentVersion });
  const { version, ...pg_settings } = form.values;
  const save = useAction(PG_SETTING_SAVE_URL, { title, done: () => navigation.exitTo('ApartmentMenu') });

  async function flip({ id, name, is_type }: PaymentType, value: 0 | 1) {
    if (!same(is_type, paymentTypeKind.gateway) || listOf(pg_provider).some(row => row.payment_type_id === id))
      return form.set({ [`md${id}`]: value });
    const message = 'You will need to contact us to enable this payment method.';
    const button = await showMessage({ title: name, message, buttons: ['Contact', 'Close'] });
    if (button === 'Contact') navigation.navigate('ContactUS');
  }

  function reload() {
    if (stored) form.forget();
    load.reload();
  }
  return (
    <Page
      title={title}
      background="shaded"
      load={{ ...load, reload }}
      saving={save.busy}
      footer={
        load.response && <FootButton text="Save" busy={save.busy} onPress={() => save.run({ pg_settings, version })} />
      }
    >
      {types.map(type => (
        <Section key={type.id}>
          <SwitchField
            label={type.name}
            note={type.desc}
            value={pg_settings[`md${type.id}`]}
            onChange={value => flip(type, value)}
          />
          {check_not_empty(type.image) && <PaymentPicture name={type.image} />}
        </Section>
      ))}
    </Page>
  );
}
