import { appLifecycle } from '@/platform/app/appLifecycle';

/** Whether the app is behind another one. */
export const isPutAway = (): boolean => appLifecycle.current() === 'background';
