import { useSyncExternalStore } from 'react';
import { appLifecycle } from '@/platform/appLifecycle';

const readInBackground = () => appLifecycle.current() === 'background';

export const useIsInBackground = (): boolean => useSyncExternalStore(appLifecycle.subscribe, readInBackground);
