/*
 * Tells a component whether the app is in the background, and renders it again when that changes.
 */
import { useSyncExternalStore } from 'react';
import { appLifecycle } from '@/platform/app/appLifecycle';

const readInBackground = () => appLifecycle.current() === 'background';

export const useIsInBackground = (): boolean => useSyncExternalStore(appLifecycle.subscribe, readInBackground);
