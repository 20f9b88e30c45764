import { useFocusEffect } from 'expo-router';
import { useCallback, useRef, useState } from 'react';
import { appLifecycle } from '@/platform/app/appLifecycle';
import type { Credentials } from '@/sync/relay/credentials';
import { fetchPushTokens, type PushToken } from '@/sync/relay/push/apiPush';
import { getOwnPushToken, getPushPermissionInfo, type PushPermissionInfo } from '@/sync/relay/push/pushRegistration';
import { useIsLineDown } from '@/sync/storage/hooks/accountHooks';
import { summarizeError } from '@/utils/errors/errorSummary';

interface PushTokens {
    /** Null until the relay has told them. */
    tokens: readonly PushToken[] | null;
    /** The token of this device. */
    currentToken: string | null;
}

const NOTHING: PushTokens = { tokens: null, currentToken: null };

async function readPushTokens(credentials: Credentials): Promise<PushTokens> {
    const [tokens, currentToken] = await Promise.all([
        fetchPushTokens(credentials).catch((error: unknown) => {
            console.error('Failed to load push notification settings:', summarizeError(error));
            return null;
        }),
        getOwnPushToken(),
    ]);
    return { tokens, currentToken };
}

/**
 * The state of push notifications. It is read again whenever the screen comes into view, as after a visit to the
 * system's settings, where the permission is changed. The phone tells the permission at once, with or without a line.
 */
export function usePushState(credentials: Credentials | null) {
    const [permission, showPermission] = useState<PushPermissionInfo | null>(null);
    const [facts, setFacts] = useState(NOTHING);
    const isLineDown = useIsLineDown();
    const [isLoading, setLoading] = useState(!isLineDown);
    const newestLoad = useRef(0);

    const reload = useCallback(async () => {
        newestLoad.current += 1;
        const load = newestLoad.current;
        setLoading(true);
        const read = credentials ? await readPushTokens(credentials) : NOTHING;
        // An older list may still hold a token that was deleted since.
        if (load !== newestLoad.current) return;
        // What was told before stays if the relay did not answer this time.
        setFacts((known) => ({ ...read, tokens: read.tokens ?? known.tokens }));
        setLoading(false);
    }, [credentials]);

    useFocusEffect(
        useCallback(() => {
            const read = () => {
                void getPushPermissionInfo().then(showPermission);
                if (!isLineDown) void reload();
            };
            read();
            return appLifecycle.subscribe((state) => {
                if (state === 'active') read();
            });
        }, [reload, isLineDown]),
    );

    return { ...facts, permission, isLoading, reload, showPermission };
}

export type PushState = ReturnType<typeof usePushState>;
