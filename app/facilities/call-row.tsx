import { StyleSheet, Text, View } from 'react-native';
import { check_not_empty } from '../../protocol/values.ts';
import { Row, Tag } from '../common/blocks/list.tsx';
import { CallButton } from '../common/society/people.tsx';
import { useTheme } from '../common/theme/role.tsx';
import { s, space } from '../common/theme/theme.ts';

type CallRowProps = {
  title: string;
  /** What the call button dials. Without it there is no button. */
  country_code_1?: string;
  contact?: string;
  /** Empty lines and tags are left out. */
  lines?: string[];
  tags?: string[];
  onPress?: () => void;
};

/** A row of a list with a button that calls it. */
export function CallRow({ title, contact, country_code_1, lines = [], tags = [], onPress }: CallRowProps) {
  const theme = useTheme();
  return (
    <Row onPress={onPress} beside={<CallButton person={{ first_name: title, country_code_1, contact }} />}>
      <Text style={theme.cardTitle}>{title}</Text>
      {lines.filter(check_not_empty).map((line, at) => (
        <Text key={at} numberOfLines={2} style={theme.cardLabel}>
          {line}
        </Text>
      ))}
      <View style={[s.wrap, styles.tags]}>
        {tags.filter(check_not_empty).map((tag, at) => (
          <Tag key={at} text={tag} />
        ))}
      </View>
    </Row>
  );
}

const styles = StyleSheet.create({ tags: { gap: space.tiny, marginTop: 2 } });
