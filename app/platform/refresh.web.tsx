export const pullToRefresh = () => undefined;
export const needsReloadButton = true;
