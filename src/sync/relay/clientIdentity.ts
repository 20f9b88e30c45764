import { appIdentity } from '@/platform/app/appIdentity';
import { appLifecycle } from '@/platform/app/appLifecycle';

/** Tells the relay which client is talking, with every request and every connection. */
export function getJorviClientId(): string {
    return `android/${appIdentity.version || '0.0.0'}`;
}

/**
 * Any state but "active" counts as "background", also while the user switches between apps: the relay may then send a
 * push notification.
 */
export function getCurrentAppState(): 'active' | 'background' {
    return appLifecycle.current() === 'active' ? 'active' : 'background';
}
