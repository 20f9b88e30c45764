/*
 * Passes on React Native's app state, on request and on each change, reduced to three values.
 */
import { AppState, type AppStateStatus } from 'react-native';
import type { AppLifecycle, AppLifecycleState } from './appLifecycle.types';

/**
 * Null and other statuses, such as `unknown`, count as active.
 */
function fold(status: AppStateStatus | null): AppLifecycleState {
    return status === 'background' || status === 'inactive' ? status : 'active';
}

export const appLifecycle: AppLifecycle = {
    current: () => fold(AppState.currentState),
    subscribe: (listener) => {
        const subscription = AppState.addEventListener('change', (status) => listener(fold(status)));
        return () => subscription.remove();
    },
};
