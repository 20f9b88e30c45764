import { addTestHook } from '../testHooks';
import type { PushTokens, SystemPushPermission } from './pushTokens.types';

/** A browser has no push service of a phone: it says no, unless a test plays one. */
const phone = {
    permission: { status: 'denied', granted: false, canAskAgain: false } as SystemPushPermission,
    /** What the person answers when asked. */
    reply: { status: 'denied', granted: false, canAskAgain: false } as SystemPushPermission,
    projectId: null as string | null,
    token: null as string | null,
    timesAsked: 0,
};

addTestHook('playPushPhone', (changes: Partial<typeof phone>) => Object.assign(phone, changes));

export const pushTokens: PushTokens = {
    get projectId() {
        return phone.projectId;
    },
    getPermission: async () => phone.permission,
    requestPermission: async () => {
        phone.timesAsked++;
        phone.permission = phone.reply;
        return phone.permission;
    },
    getDeviceToken: async () => phone.token,
    unregister: async () => {
        phone.token = null;
    },
};
