import { Image, StyleSheet, Text, View } from 'react-native';
import rickshawBlack from '../../assets/rickshaw_black.png';
import rickshaw from '../../assets/rickshaw.png';
import scooterBlack from '../../assets/scooter_black.png';
import scooter from '../../assets/scooter.png';
import type { Fact } from '../blocks/details.tsx';
import { Icon } from '../theme/icon.tsx';
import { useTheme } from '../theme/role.tsx';
import { s, space, type Theme } from '../theme/theme.ts';

/** Vehicles that the icon font lacks: white for coloured backgrounds, black for plain ones. */
const pictures = {
  lists: { rickshaw, scooter },
  unit: { rickshaw: rickshawBlack, scooter: scooterBlack },
};

type VehicleIconProps = { icon: string; mode: keyof typeof pictures; styles: Theme['vehicle_unit_icon'] };

export function VehicleIcon({ icon, mode, styles }: VehicleIconProps) {
  if (icon !== 'rickshaw' && icon !== 'scooter') return <Icon name={icon} style={styles.icon} />;
  return <Image source={pictures[mode][icon]} aria-hidden style={styles[`${icon}_icon`]} />;
}

type Vehicle = { icon: string; number: string };

/** The vehicles of a unit, as a row of a details page. */
export const vehiclesFact = (vehicles?: readonly Vehicle[]): Fact => ({
  icon: 'car',
  label: 'Vehicles',
  value: vehicles?.length ? <Vehicles vehicles={vehicles} /> : undefined,
});

function Vehicles({ vehicles }: { vehicles: readonly Vehicle[] }) {
  const theme = useTheme();
  return (
    <View style={[s.wrap, s.gap]}>
      {vehicles.map(({ icon, number }) => (
        <View key={number} style={[s.row, s.gap, theme.borderContainer, styles.chip]}>
          <VehicleIcon icon={icon} mode="unit" styles={theme.vehicle_unit_icon} />
          <Text style={theme.cardLabel}>{number}</Text>
        </View>
      ))}
    </View>
  );
}

const styles = StyleSheet.create({ chip: { padding: space.small } });
