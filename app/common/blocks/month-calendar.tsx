import { View } from 'react-native';
import { lazily } from './lazily.tsx';
import type { MonthCalendarProps } from './month-grid.tsx';
import { Loading } from './press.tsx';

const MonthGrid = lazily(() => import('./month-grid.tsx'), <Loading />);

/** One month, from Monday to Sunday, with marked days. The calendar library loads when the first one is shown. */
export const MonthCalendar = (props: MonthCalendarProps) => (
  <View style={{ minHeight: 320 }}>
    <MonthGrid {...props} />
  </View>
);
