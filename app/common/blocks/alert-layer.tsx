import { useEffect, useSyncExternalStore } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { roleInFront } from '../navigation/navigation.tsx';
import { currentToast, firstAlert, showToast, subscribe, type QueuedAlert } from '../requests/alerts.ts';
import { RoleProvider, useTheme } from '../theme/role.tsx';
import { font, s, space } from '../theme/theme.ts';
import { Card, CardBody } from './dialogs.tsx';
import { PanelBoundary } from './error-boundary.tsx';
import { Layer } from './layers.tsx';
import { Press } from './press.tsx';

/** The button that commits to nothing. It has the focus at first, and Escape presses it. */
const harmlessButton = (buttons: string[]) =>
  buttons.find(button => (buttons.length === 1 ? /^(ok|close)$/i : /^(no|cancel)$/i).test(button));

function closeOnEscape({ buttons, cancelable, close }: QueuedAlert) {
  const button = harmlessButton(buttons);
  if (button || cancelable) close(button);
}

/** Renders the first alert of the queue, and the toast. The app has one of these. */
export function Alerts() {
  const alert = useSyncExternalStore(subscribe, firstAlert);
  const note = useSyncExternalStore(subscribe, currentToast);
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
      {/* It stays, because a screen reader may not tell of a status that appears together with its text. */}
      <View role="status" pointerEvents="none" style={note !== '' && styles.toast}>
        {note !== '' && <Text style={styles.toastText}>{note}</Text>}
      </View>
    </>
  );
}

function AlertCard({ title, message, buttons, cancelable, close }: QueuedAlert) {
  const theme = useTheme();
  return (
    // The focus is on a button, so a screen reader tells of the message only in the dialog's name.
    <Card
      role="alertdialog"
      label={[title, message].filter(Boolean).join(': ')}
      onOutside={() => cancelable && close()}
    >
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
