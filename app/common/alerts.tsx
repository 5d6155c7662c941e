import { useEffect, useSyncExternalStore } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { Card, CardBody } from './dialogs.tsx';
import { PanelBoundary } from './error-boundary.tsx';
import { Layer } from './layers.tsx';
import { roleInFront } from './navigation.tsx';
import { Press } from './press.tsx';
import { RoleProvider, useTheme } from './role.tsx';
import { font, s, space } from './theme.ts';

type Alert = {
  title: string;
  message: string;
  /** In the order in which they are shown. */
  buttons: string[];
  /** The back key or a tap outside closes it without pressing a button. */
  cancelable?: boolean;
};

type QueuedAlert = Alert & { id: number; close: (button?: string) => void };

/** Alerts are shown one at a time, in the order in which they came. */
let queue: QueuedAlert[] = [];
let lastId = 0;
let toast = '';
const listeners = new Set<() => void>();
const subscribe = (listener: () => void) => {
  listeners.add(listener);
  return () => void listeners.delete(listener);
};
const changed = () => listeners.forEach(listener => listener());

/** Shows an alert and returns the button that was pressed, or nothing when it was closed without one. */
export const showMessage = (alert: Alert) =>
  new Promise<string | undefined>(resolve => {
    const shown: QueuedAlert = {
      ...alert,
      id: ++lastId,
      close(button) {
        queue = queue.filter(other => other !== shown);
        changed();
        resolve(button);
      },
    };
    queue = [...queue, shown];
    changed();
  });

export const inform = (title: string, message: string) => showMessage({ title, message, buttons: ['OK'] });

export const confirm = async (title: string, question: string) =>
  (await showMessage({ title, message: question, buttons: ['YES', 'NO'] })) === 'YES';

/** A short note at the bottom that goes away by itself. */
export function showToast(text: string) {
  toast = text;
  changed();
}

/** The button that commits to nothing. It has the focus at first, and Escape presses it. */
const harmlessButton = (buttons: string[]) =>
  buttons.find(button => (buttons.length === 1 ? /^(ok|close)$/i : /^(no|cancel)$/i).test(button));

function closeOnEscape({ buttons, cancelable, close }: QueuedAlert) {
  const button = harmlessButton(buttons);
  if (button || cancelable) close(button);
}

/** Renders the first alert of the queue, and the toast. The app has one of these. */
export function Alerts() {
  const alert = useSyncExternalStore(subscribe, () => queue[0]);
  const note = useSyncExternalStore(subscribe, () => toast);
  useEffect(() => {
    if (!note) return;
    const timer = setTimeout(() => showToast(''), 3500);
    return () => clearTimeout(timer);
  }, [note]);
  return (
    <>
      {alert && (
        <RoleProvider role={roleInFront()}>
          <Layer topmost onBack={() => alert.cancelable && alert.close()} onEscape={() => closeOnEscape(alert)}>
            {/* Its own boundary, so that an alert that fails leaves the queue and the next one is shown. */}
            <PanelBoundary key={alert.id} onClose={() => alert.close()}>
              <AlertCard {...alert} />
            </PanelBoundary>
          </Layer>
        </RoleProvider>
      )}
      {note !== '' && (
        <View role="status" pointerEvents="none" style={styles.toast}>
          <Text style={styles.toastText}>{note}</Text>
        </View>
      )}
    </>
  );
}

function AlertCard({ title, message, buttons, cancelable, close }: QueuedAlert) {
  const theme = useTheme();
  return (
    <Card role="alertdialog" label={title || message} onOutside={() => cancelable && close()}>
      <View style={styles.top}>{title !== '' && <Text style={theme.main_title}>{title}</Text>}</View>
      <CardBody>
        <Text style={theme.paragraph}>{message}</Text>
      </CardBody>
      <View style={[s.wrap, styles.buttons]}>
        {buttons.map(button => (
          <Press
            key={button}
            autoFocus={button === harmlessButton(buttons)}
            onPress={() => close(button)}
            style={[s.touch, styles.button]}
          >
            <Text style={[theme.buttonText, { color: theme.primary }]}>{button}</Text>
          </Press>
        ))}
      </View>
    </Card>
  );
}

const styles = StyleSheet.create({
  top: { padding: 20, paddingBottom: space.small },
  buttons: { justifyContent: 'flex-end', paddingHorizontal: space.small, paddingBottom: space.small },
  button: { minWidth: 64, paddingHorizontal: space.large },
  toast: {
    position: 'absolute',
    bottom: 80,
    alignSelf: 'center',
    maxWidth: '90%',
    paddingHorizontal: space.large,
    paddingVertical: space.medium,
    borderRadius: 24,
    backgroundColor: '#2b2b3a',
  },
  toastText: { color: '#fff', fontFamily: font.medium, fontSize: 14 },
});
