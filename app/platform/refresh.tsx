import { RefreshControl } from 'react-native';

type Props = { refreshing: boolean; onRefresh: () => void; colors: string[] };

/** Pulling a list down loads it again. */
export const pullToRefresh = ({ refreshing, onRefresh, colors }: Props) => (
  <RefreshControl refreshing={refreshing} onRefresh={onRefresh} colors={colors} tintColor={colors[0]} />
);

/** A browser has no pull-to-refresh, so its header shows a reload button. */
export const needsReloadButton = false;
