/*
 * Creates an account and signs in with it, one attempt at a time. The fresh secret is traded for a
 * token, and both go to `login`; a thrown error ends in a dialog whose retry button starts over.
 */
import { useState } from 'react';
import { useAuth } from '@/auth/AuthContext';
import { authGetToken } from '@/auth/authGetToken';
import { SECRET_BYTES } from '@/constants/protocol';
import { encodeBase64 } from '@/encryption/base64';
import { Modal } from '@/modal/Modal';
import { random } from '@/platform/cryptography/random';
import { trackAccountCreated } from '@/sync/track';
import { t } from '@/text/t';
import { createSingleFlight } from '@/utils/async/singleFlight';
import { summarizeError } from '@/utils/errors/errorSummary';

/**
 * Returns `[isBusy, createAccount]`. An account is a secret that this device makes. The relay learns only the public
 * key that belongs to it. Each attempt makes a new secret.
 */
export function useCreateAccount(): [isBusy: boolean, createAccount: () => void] {
    const { login } = useAuth();
    const [isBusy, setBusy] = useState(false);
    // Kept in state so that every render shares one guard; a guard made per render would not know
    // of a running attempt.
    const [runOnce] = useState(() => createSingleFlight(setBusy));

    const attempt = async () => {
        const secret = random.bytes(SECRET_BYTES);
        const token = await authGetToken(secret);
        if (!token) return;
        await login(token, encodeBase64(secret, 'base64url'));
        trackAccountCreated();
    };
    // `createAccount` is declared further down, which works because this runs only after the hook
    // body has finished.
    const fail = (error: unknown) => {
        console.error('Error creating account', summarizeError(error));
        Modal.alert(t('common.error'), t('modals.serverUnreachable'), [
            { text: t('common.cancel'), style: 'cancel' },
            { text: t('common.retry'), onPress: createAccount },
        ]);
    };
    const createAccount = () => void runOnce(attempt, fail);
    return [isBusy, createAccount];
}
