import { View, type ViewProps } from 'react-native';

export type FocusScopeProps = ViewProps & {
  /** Something lies above it, so neither the keyboard nor a screen reader may reach it. */
  covered?: boolean;
  /** Called when Escape is pressed while this is the front scope. */
  onEscape?: () => void;
};

/**
 * A screen, a dialog or a drawer. In a browser the focus moves into the last scope that is not covered, and returns to
 * where it was when a scope is uncovered.
 */
export const FocusScope = ({ covered, onEscape: _, ...view }: FocusScopeProps) => (
  // Without `collapsable`, covering it would rebuild its native children.
  <View {...view} aria-hidden={covered} collapsable={false} />
);

/** The `ref` of a scrolling area. It lets the keyboard scroll an area in which nothing else takes the focus. */
export const useScrollFocus = () => undefined;

/** Spread on the control that gets the focus when its scope opens. Without one, the scope's heading gets it. */
export const initialFocus: object = {};
