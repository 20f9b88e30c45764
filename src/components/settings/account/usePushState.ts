import { useFocusEffect } from 'expo-router';
import { useCallback, useRef, useState } from 'react';
import { appLifecycle } from '@/platform/app/appLifecycle';
import type { Credentials } from '@/sync/relay/credentials';
import { fetchPushTokens, type PushToken } from '@/sync/relay/push/apiPush';
import { getOwnPushToken, getPushPermissionInfo, type PushPermissionInfo } from '@/sync/relay/push/pushRegistration';
import { summarizeError } from '@/utils/errors/errorSummary';

interface PushFacts {
    /** Null until the relay has told them. */
    tokens: readonly PushToken[] | null;
    permission: PushPermissionInfo | null;
    /** The token of this device. */
    currentToken: string | null;
}

const NOTHING: PushFacts = { tokens: null, permission: null, currentToken: null };

async function readPushFacts(credentials: Credentials): Promise<PushFacts> {
    const [tokens, permission, currentToken] = await Promise.all([
        fetchPushTokens(credentials).catch((error: unknown) => {
            console.error('Failed to load push notification settings:', summarizeError(error));
            return null;
        }),
        getPushPermissionInfo(),
        getOwnPushToken(),
    ]);
    return { tokens, permission, currentToken };
}

/**
 * The state of push notifications. It is read again whenever the screen comes into view, as after a visit to the
 * system's settings, where the permission is changed.
 */
export function usePushState(credentials: Credentials | null) {
    const [facts, setFacts] = useState(NOTHING);
    const [isLoading, setLoading] = useState(false);
    const newestLoad = useRef(0);

    const reload = useCallback(async () => {
        newestLoad.current += 1;
        const load = newestLoad.current;
        setLoading(true);
        const read = credentials ? await readPushFacts(credentials) : NOTHING;
        // An older list may still hold a token that was deleted since.
        if (load !== newestLoad.current) return;
        // What was told before stays if the relay did not answer this time.
        setFacts((known) => ({ ...read, tokens: read.tokens ?? known.tokens }));
        setLoading(false);
    }, [credentials]);

    useFocusEffect(
        useCallback(() => {
            void reload();
            return appLifecycle.subscribe((state) => {
                if (state === 'active') void reload();
            });
        }, [reload]),
    );

    const showPermission = (permission: PushPermissionInfo) => setFacts((known) => ({ ...known, permission }));
    return { ...facts, isLoading, reload, showPermission };
}

export type PushState = ReturnType<typeof usePushState>;
