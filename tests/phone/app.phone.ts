import { readFileSync } from 'node:fs';
import { setTimeout as sleep } from 'node:timers/promises';
import { expect, test } from '@jest/globals';
import { fireEvent } from '@testing-library/react-native/pure';
import { File, Paths } from 'expo-file-system';
import { Platform, RefreshControl } from 'react-native';
import { EventType, type Notification } from 'react-native-notify-kit';
import { navigation } from '../../app/common/navigation/navigation.tsx';
import { fetchData } from '../../app/common/requests/requests.ts';
import { tokenFor } from '../../app/common/requests/session.ts';
import { VISITOR_QUEUE_LIST_URL } from '../../protocol/gatekeeper/entries.ts';
import { GATE_NUMBER_IMAGE_URL, GATE_NUMBER_LIST_URL } from '../../protocol/security/gates.ts';
import { VISITOR_ALERT_ANSWER_URL, VISITOR_STATUS_UPDATE_URL } from '../../protocol/security/visitors.ts';
import { demo, request } from '../trails.ts';
import { changePushToken, device, notificationEvent, pushInBackground, returnToApp } from './native.ts';
import { closeApp, enterAs, fill, openApp, see, settle, tap, until } from './phone.ts';
import { bringVisitor, pushes } from './society.ts';

const isAndroid = Platform.OS === 'android';

test('a committee member signs in and saves a gate with a picture', async () => {
  const picture = readFileSync('server/pictures/assets/images/box.jpg');
  const file = new File(Paths.cache, 'picked.jpg');
  await file.write(new Uint8Array(picture));
  device.picture = { uri: file.uri, fileName: 'East gate.jpg' };

  await openApp();
  await fill('Email or Mobile Number', demo.admin);
  await fill('Password', demo.password);
  await tap('Login', /^Green Meadows.*Committee/);
  await see('Members');
  expect([...device.secureStore.keys()].sort()).toEqual(['primary_token', 'token']);

  navigation.navigate('GateKeeperGateList');
  // A busy phone hears late of the second half of a double tap. It is not meant for the form that has appeared there.
  const touch = (timestamp: number) => ({ nativeEvent: { pageX: 90, pageY: 200, timestamp } });
  await fireEvent(await see('Add'), 'click', touch(100));
  await see('Gate Number');
  await sleep(600);
  await fireEvent(await see('Save'), 'click', touch(300));
  await fill('Gate Number', 'पूर्व gate');
  await tap('Choose Image', 'Save', 'OK');
  await see('Gate List');
  await see('पूर्व gate');

  const { data } = await request('admin', GATE_NUMBER_LIST_URL, {});
  const stored = await fetch(GATE_NUMBER_IMAGE_URL + data.find(({ name }) => name === 'पूर्व gate')!.image);
  expect(picture.equals(await stored.bytes())).toBe(true);

  // A spinner that was pulled down stays: if it went and came back, the list would jump.
  const { latestRef: spinner } = RefreshControl as unknown as { latestRef: RefreshControl };
  const shown: boolean[] = [];
  spinner.componentDidUpdate = () => shown.push(spinner.props.refreshing);
  spinner.props.onRefresh!();
  spinner.forceUpdate();
  await settle();
  expect([shown[0], shown.at(-1)]).toEqual([true, false]);
});

/** Brings a visitor to the resident's home, and returns the pushes that ask about them. */
async function visit(name: string) {
  pushes.length = 0;
  bringVisitor({ name, host: demo.user });
  await until('a push', () => pushes.length);
  await settle();
  return pushes.splice(0);
}

test('a push token that comes late, changes, or has changed while the app was closed reaches the server', async () => {
  const reached = async () => (await visit('Courier')).map(({ app_token }) => app_token);
  await enterAs('user');
  await openApp();
  for (const token of ['late', 'changed']) {
    changePushToken(token);
    await settle();
    expect(await reached()).toEqual([token]);
  }
  await closeApp();
  device.pushToken = 'changed while closed';
  await openApp();
  expect(await reached()).toEqual(['changed while closed']);
});

/** A visitor comes while the app is closed. Returns the notification that rings. */
async function ring(name: string) {
  device.pushToken = 'resident';
  await enterAs('user');
  await openApp();
  await closeApp();
  const [{ push }] = await visit(name);
  pushInBackground(push);
  const notification = await until('a notification', () => [...device.notifications.values()][0]);
  await settle();
  return { push, notification };
}

/** The phone's own part of a tap: an iPhone removes the notification. */
async function press(notification: Notification, id: string) {
  if (!isAndroid) device.notifications.delete(notification.id!);
  notificationEvent({ type: EventType.ACTION_PRESS, detail: { notification, pressAction: { id } } });
  await settle();
}

test('a resident lets a visitor in from the notification while the app is closed', async () => {
  const { push, notification } = await ring('Ravi Kumar');
  expect(notification.title).toBe('Ravi Kumar is at the gate');
  const buttons = isAndroid
    ? notification.android!.actions!.map(({ pressAction }) => pressAction.id)
    : device.iosCategories
        .find(({ id }) => id === notification.ios!.categoryId)!
        .actions!.flatMap(({ id, foreground }) => (foreground ? id : []));
  expect(buttons).toEqual(['accept', 'reject']);

  device.isOnline = false;
  await press(notification, 'accept');
  expect(device.notifications.size).toBe(1);
  expect(device.showsOverLockScreen).toBe(isAndroid);

  device.isOnline = true;
  await press(notification, 'accept');
  expect(device.notifications.size).toBe(0);
  expect(device.showsOverLockScreen).toBe(false);
  const again = { id: push.id, apartment_id: push.apartment_id, event: 'reject' };
  const { message } = await request('user', VISITOR_ALERT_ANSWER_URL, again);
  expect(message).toMatch(/^Ravi Kumar has already been let in/);
});

test('a phone stops ringing once another one of the family has answered', async () => {
  const { push } = await ring('Lata Nair');
  const item = { id: push.id, apartment_id: push.apartment_id };
  await request('user', VISITOR_ALERT_ANSWER_URL, { ...item, event: 'accept' });
  pushInBackground((await until('the end', () => pushes.find(({ app_token }) => app_token === 'resident'))).push);
  await settle();
  expect(device.notifications.size).toBe(0);
  expect(device.showsOverLockScreen).toBe(false);
});

test('an alert fills the app when it opens, and the lock screen covers the app again once it has rung out', async () => {
  const { notification } = await ring('Imran Khan');
  await openApp();
  await see('Imran Khan is at the gate');
  expect(device.showsOverLockScreen).toBe(isAndroid);

  device.notifications.clear();
  notificationEvent({ type: EventType.DISMISSED, detail: { notification } });
  await settle();
  expect(device.showsOverLockScreen).toBe(false);
  await see('My Properties');
});

test('a guard who returns from a call sees what the host has decided meanwhile', async () => {
  await enterAs('user');
  const host = { role: 'user', token: tokenFor(VISITOR_STATUS_UPDATE_URL) } as const;
  device.pushToken = 'guard';
  await enterAs('visitor');
  await openApp();
  await tap(/^Green Meadows/, 'Visitor Entry', /^New Visitor/, /^303/);
  await fill('Name', 'Meena Shah');
  await tap('Save');
  returnToApp();
  await settle();
  await see('Please wait for them to approve your entry');

  const { data } = await request('visitor', VISITOR_QUEUE_LIST_URL, { current_mode: 1, status: 1, search: 'Meena' });
  await fetchData(VISITOR_STATUS_UPDATE_URL, { id: data[0].id, status: 3 }, host);
  pushInBackground((await until('the decision', () => pushes.find(({ app_token }) => app_token === 'guard'))).push);
  returnToApp();
  await see('Meena Shah: Rejected by Nisha Pillai');
});

test("a resident cancels the card gateway's checkout, then pays in it", async () => {
  await enterAs('user');
  await openApp();
  await tap(/^Green Meadows/);
  await tap(/^My Bills/);
  for (const [end, result] of [
    ['cancel', 'The payment was cancelled.'],
    ['pay', 'Payment Success'],
  ] as const) {
    device.checkoutEnd = end;
    await tap('Pay Now');
    await fill('Amount', '9.99');
    await tap('Make Payment', 'Card, UPI or Net Banking');
    await see(result);
    await see('Rs 9.99');
    await tap('My Bills');
  }
});
