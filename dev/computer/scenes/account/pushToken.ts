/*
 * Registers an Expo push token for the account. Without a given token it makes a random one, whose
 * 11 bytes become 22 hex digits.
 */
import { randomBytes } from 'node:crypto';
import type { Scene } from '../scene';

export const pushToken: Scene = {
    name: 'push-token',
    usage: '[token]',
    help: 'Another device registers for notifications',
    run: async ({ account }, [token = `ExponentPushToken[${randomBytes(11).toString('hex')}]`]) => {
        account.notifications.register(token, 'expo');
        return `Registered: ${token}`;
    },
};
