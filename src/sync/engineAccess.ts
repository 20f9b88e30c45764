import type { Encryption } from '@/encryption/encryption';
import type { SendMessageOptions } from './outgoing';
import type { Settings } from './storage/settings/settings';

/**
 * What the store and the operations need from the sync engine. The engine imports both of them, so they reach it only
 * through this file: otherwise the imports would run in a circle.
 */
export interface EngineAccess {
    /** The account's keys. Set before any operation can run. */
    readonly encryption: Encryption;
    /**
     * Resolves once the store holds the sessions as the relay has them. If a small call does not tell that within the
     * given time, or usually a second, this fetches the long list of all sessions.
     */
    refreshSessions(heardWithinMs?: number): Promise<void>;
    /** The same in one attempt, without waiting for one that is under way. Rejects if that fails. */
    refreshSessionsOnce(): Promise<void>;
    /** Fails when the session or its keys do not come in time. */
    ensureSessionReady(sessionId: string): Promise<void>;
    /** Fetches the session and its latest messages from the relay. Resolves to false if they cannot be fetched. */
    bringUpToDate(sessionId: string): Promise<boolean>;
    /** Whether a screen has shown the session since the app's start. */
    wasOpened(sessionId: string): boolean;
    /** Resolves to whether the message was queued. */
    sendMessage(sessionId: string, text: string, options?: SendMessageOptions): Promise<boolean>;
    refreshMachines(): Promise<void>;
    /** Pass only the settings to change. They apply at once, and are sent to the relay as soon as possible. */
    applySettings(changes: Partial<Settings>): void;
    /** Fetches the profiles of those users that the store does not hold yet. */
    assumeUsers(ids: string[]): Promise<void>;
}

let provided: EngineAccess | null = null;

export function provideEngine(engine: EngineAccess | null): void {
    provided = engine;
}

export function engineAccess(): EngineAccess {
    if (!provided) throw new Error('The sync engine is not loaded');
    return provided;
}
