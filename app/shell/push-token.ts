import { useEffect } from 'react';
import { TOKEN_UPDATE_URL } from '../../protocol/account/login.ts';
import { fetchData } from '../common/requests/requests.ts';
import { useStored } from '../common/requests/session.ts';
import { system } from '../platform/device.ts';
import { onPushTokenChange, pushToken } from '../platform/push';

/**
 * Sends the push token at start, after a login and whenever it changes. The one in the login request is not enough:
 * the push service may not have had it yet, and replaces it now and then.
 */
export function usePushTokenUpdates() {
  const token = useStored('primary_token');
  useEffect(() => {
    if (!token) return;
    const send = (app_token: string) => {
      // Not every society server has this endpoint, and the next start tries again.
      if (app_token)
        fetchData(TOKEN_UPDATE_URL, { app_token, device_type: system }, { role: 'admin', token }).catch(() => {});
    };
    void pushToken().then(send);
    return onPushTokenChange(send);
  }, [token]);
}
