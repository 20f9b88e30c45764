import { addTestHook } from '../testHooks';
import type { AppLifecycle, AppLifecycleState } from './appLifecycle.types';

const listeners = new Set<(state: AppLifecycleState) => void>();
let state: AppLifecycleState = read();

function read(): AppLifecycleState {
    return typeof document !== 'undefined' && document.visibilityState === 'hidden' ? 'background' : 'active';
}

function change(next: AppLifecycleState): void {
    if (next === state) return;
    state = next;
    for (const listener of [...listeners]) listener(next);
}

if (typeof document !== 'undefined') document.addEventListener('visibilitychange', () => change(read()));
addTestHook('setAppState', change);

export const appLifecycle: AppLifecycle = {
    current: () => state,
    subscribe: (listener) => {
        listeners.add(listener);
        return () => {
            listeners.delete(listener);
        };
    },
};
