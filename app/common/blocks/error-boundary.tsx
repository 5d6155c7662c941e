import { Component, type ReactNode } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { surface } from '../theme/colors.ts';
import { useTheme } from '../theme/role.tsx';
import { s } from '../theme/theme.ts';
import { Button } from './press.tsx';

type Props = {
  /** Shown in place of children that threw while rendering or in an effect. `retry` mounts them anew. */
  fallback: (message: string, retry: () => void) => ReactNode;
  /** Children that failed are mounted anew when this changes. */
  resetKey?: unknown;
  children: ReactNode;
};
type State = { message?: string; resetKey?: unknown };

/** Keeps a failure from unmounting the whole app. It logs nothing: props and parameters hold personal data. */
export class ErrorBoundary extends Component<Props, State> {
  state: State = {};

  static getDerivedStateFromError(error: unknown): State {
    return { message: error instanceof Error ? error.message : String(error) };
  }

  static getDerivedStateFromProps({ resetKey }: Props, state: State): State | null {
    return resetKey === state.resetKey ? null : { resetKey, message: undefined };
  }

  render() {
    const { message } = this.state;
    if (message === undefined) return this.props.children;
    return this.props.fallback(message, () => this.setState({ message: undefined }));
  }
}

export const failedText = 'This could not be shown.';

/** For a dialog or a side bar, which are drawn outside their screen's boundary. */
export const PanelBoundary = ({ onClose, children }: { onClose: () => void; children: ReactNode }) => (
  <ErrorBoundary fallback={message => <FailedPanel message={message} onClose={onClose} />}>{children}</ErrorBoundary>
);

function FailedPanel({ message, onClose }: { message: string; onClose: () => void }) {
  const theme = useTheme();
  return (
    <View role="alert" style={[s.fill, s.center, s.pad, s.gapWide, styles.panel]}>
      <Text style={theme.main_title}>{failedText}</Text>
      <Text numberOfLines={6} style={[theme.description, styles.message]}>
        {message}
      </Text>
      <Button text="Close" onPress={onClose} />
    </View>
  );
}

const styles = StyleSheet.create({
  panel: { backgroundColor: surface.card },
  message: { maxWidth: 320, textAlign: 'center' },
});
