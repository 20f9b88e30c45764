import { useRouter } from 'expo-router';
import { useEffect, useEffectEvent, useState } from 'react';
import { useAuth } from '@/auth/AuthContext';
import { type AuthKeyPair, authQRStart, authQRWait, generateAuthKeyPair } from '@/auth/authQRWait';
import { ACCOUNT_PAIRING_URL_PREFIX } from '@/constants/pairingLinks';
import { encodeBase64 } from '@/encryption/base64';
import { useWhenShown } from '@/hooks/navigation/useWhenShown';
import { tellFailure } from '@/modal/tellFailure';
import { t } from '@/text/t';
import { delay } from '@/utils/async/time';
import { summarizeError } from '@/utils/errors/errorSummary';

export type QrLogin =
    { kind: 'preparing' } | { kind: 'showing'; link: string } | { kind: 'signingIn' } | { kind: 'failed' };

const ASK_AGAIN_MS = 1_000;

/**
 * Asks another phone of the account to sign this one in, for as long as the screen is open. Answers that come after the
 * screen was closed are dropped.
 */
export function useQrLogin(): QrLogin {
    const { login } = useAuth();
    const router = useRouter();
    const whenShown = useWhenShown();
    const [state, setState] = useState<QrLogin>({ kind: 'preparing' });

    /**
     * Tells the relay about the request, and returns whether the relay has accepted it. Without a connection this is
     * tried again and again, but the person is told only once.
     */
    const register = async (keyPair: AuthKeyPair, isOpen: () => boolean): Promise<boolean> => {
        for (let failures = 0; isOpen(); failures++) {
            const outcome = await authQRStart(keyPair);
            if (outcome !== 'unreachable') return outcome === 'started';
            if (failures === 0) void whenShown().then(() => tellFailure(t('modals.serverUnreachable')));
            await delay(ASK_AGAIN_MS);
        }
        return false;
    };
    /** Returns whether there is nothing left to do: this device is signed in, or the screen was closed. */
    const exchange = async (isOpen: () => boolean): Promise<boolean> => {
        const keyPair = generateAuthKeyPair();
        const isRegistered = await register(keyPair, isOpen);
        if (!isOpen()) return true;
        if (!isRegistered) return false;
        setState({ kind: 'showing', link: ACCOUNT_PAIRING_URL_PREFIX + encodeBase64(keyPair.publicKey, 'base64url') });
        const answer = await authQRWait(keyPair, undefined, () => !isOpen());
        if (!isOpen()) return true;
        if (!answer) return false;
        setState({ kind: 'signingIn' });
        await login(answer.token, encodeBase64(answer.secret, 'base64url'));
        if (isOpen()) router.dismissTo('/');
        return true;
    };
    const start = useEffectEvent((isOpen: () => boolean) => {
        const fail = () => {
            if (!isOpen()) return;
            setState({ kind: 'failed' });
            void whenShown().then(() => tellFailure(t('errors.authenticationFailed')));
        };
        exchange(isOpen).then(
            (isDone) => isDone || fail(),
            (error: unknown) => {
                if (isOpen()) console.error('QR Auth error:', summarizeError(error));
                fail();
            },
        );
    });
    useEffect(() => {
        let isOpen = true;
        start(() => isOpen);
        return () => {
            isOpen = false;
        };
    }, []);
    return state;
}
