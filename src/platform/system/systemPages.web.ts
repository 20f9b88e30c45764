import { addTestHook } from '../testHooks';
import type { OpenSystemPage } from './systemPages.types';

/** A browser has no such pages: this remembers which were asked for, and a test can play a phone that lacks them. */
const phone = { requests: [] as { action: string; data?: string }[], lacksPages: false };

addTestHook('playSystemPages', (changes: Partial<typeof phone> = {}) => Object.assign(phone, changes));

export const openSystemPage: OpenSystemPage = async (action, data) => {
    phone.requests.push({ action, data });
    if (phone.lacksPages) throw new Error(`No activity found to handle ${action}`);
};
