import { RefreshControl } from 'react-native';

type Pulling = { refreshing: boolean; onRefresh: () => void; colors: string[] };

/** Pulling a list down loads it again. */
export const pullToRefresh = ({ refreshing, onRefresh, colors }: Pulling) => (
  <RefreshControl refreshing={refreshing} onRefresh={onRefresh} colors={colors} tintColor={colors[0]} />
);

/** Where there is nothing to pull, the header has a button for it. */
export const needsReloadButton = false;
