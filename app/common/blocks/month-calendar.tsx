import { lazy, Suspense } from 'react';
import { View } from 'react-native';
import type { MonthCalendarProps } from './month-grid.tsx';
import { Loading } from './press.tsx';

const MonthGrid = lazy(() => import('./month-grid.tsx'));

/** One month, from Monday to Sunday, with marked days. The calendar library loads when the first one is shown. */
export const MonthCalendar = (props: MonthCalendarProps) => (
  <View style={{ minHeight: 320 }}>
    <Suspense fallback={<Loading />}>
      <MonthGrid {...props} />
    </Suspense>
  </View>
);
