/*
 * Derives the app's state from the page's visibility and tells listeners when it changes. The page
 * itself yields only `active` or `background`; `inactive` can come through the test hook.
 */
import { Listeners } from '@/utils/listeners';
import { addTestHook } from '../testHooks';
import type { AppLifecycle, AppLifecycleState } from './appLifecycle.types';

const listeners = new Listeners<[AppLifecycleState]>();
let state: AppLifecycleState = read();

function read(): AppLifecycleState {
    return typeof document !== 'undefined' && document.visibilityState === 'hidden' ? 'background' : 'active';
}

function change(next: AppLifecycleState): void {
    // Listeners hear only of real changes, not of a repeated state.
    if (next === state) return;
    state = next;
    listeners.tell(next);
}

if (typeof document !== 'undefined') document.addEventListener('visibilitychange', () => change(read()));
addTestHook('setAppState', change);

export const appLifecycle: AppLifecycle = {
    current: () => state,
    subscribe: listeners.subscribe,
};
