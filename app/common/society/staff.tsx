import { StyleSheet, Text, View } from 'react-native';
import type { StaffMember } from '../../../protocol/security/staff.ts';
import { assign_empty, check_not_empty, fullName, phoneNumber } from '../../../protocol/values.ts';
import { emailFact, Facts, phoneFact } from '../blocks/details.tsx';
import { Tag } from '../blocks/list.tsx';
import { useTheme } from '../theme/role.tsx';
import { s, space } from '../theme/theme.ts';
import { type PersonLike } from './people.tsx';

/** A tag for each piece of a text that is joined by commas. */
export function Chips({ names, color }: { names?: string | null; color?: string }) {
  const theme = useTheme();
  const pieces = assign_empty(names).split(',').filter(Boolean);
  if (!pieces.length) return null;
  return (
    <View style={[s.wrap, styles.chips]}>
      {pieces.map((name, at) => (
        <Tag key={at} text={name} color={color ?? theme.primary} />
      ))}
    </View>
  );
}

type Listed = PersonLike & Pick<Partial<StaffMember>, 'country_code_1' | 'contact' | 'designation_name'>;

/** The lines of a row that shows a staff member, a helper or a guard: name, number and services. */
export function StaffLines({ person }: { person: Listed }) {
  const theme = useTheme();
  return (
    <>
      <Text style={theme.cardTitle}>{fullName(person)}</Text>
      <Text style={theme.cardDescription}>{phoneNumber(person.contact, person.country_code_1)}</Text>
      <Chips names={person.designation_name} />
    </>
  );
}

export const StaffFacts = ({
  person: { country_code_1, contact, email, designation_name },
}: {
  person: StaffMember;
}) => (
  <Facts
    facts={[
      phoneFact(contact, country_code_1),
      emailFact(email),
      check_not_empty(designation_name) && {
        icon: 'briefcase',
        label: 'Service',
        value: <Chips names={designation_name} />,
      },
    ]}
  />
);

const styles = StyleSheet.create({ chips: { gap: space.tiny, marginTop: 2 } });
