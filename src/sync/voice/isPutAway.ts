import { appLifecycle } from '@/platform/app/appLifecycle';

/** The app is behind another one. */
export const isPutAway = (): boolean => appLifecycle.current() === 'background';
