/*
 * Holds the state of the server settings and carries out the changes. A typed address passes
 * through a fixed chain: not empty, well formed, answered by a real server, confirmed by the
 * person, and only then stored. The stored configuration lives in `serverConfig`; the state here
 * is a copy for display, so whatever writes there must also update the copy.
 */
import { useState } from 'react';
import { useAuth } from '@/auth/AuthContext';
import { useWhenShown } from '@/hooks/navigation/useWhenShown';
import { useJorviAction } from '@/hooks/useJorviAction';
import { Modal } from '@/modal/Modal';
import { tellFailure } from '@/modal/tellFailure';
import { checkServer } from '@/sync/relay/checkServer';
import {
    getChosenServerUrl,
    isUsingCustomServer,
    setLogServerUrl,
    setServerUrl,
    setUseCustomServerForVoice,
    shouldUseCustomServerForVoice,
    validateServerUrl,
} from '@/sync/relay/serverConfig';
import { t } from '@/text/t';
import { useAskBeforeLogout } from './useAskBeforeLogout';

/** The error text for each reason to reject a server. */
const REFUSALS = {
    refused: 'server.serverReturnedError',
    notOmbrix: 'server.notValidJorviServer',
    unreachable: 'server.failedToConnectToServer',
} as const;

/** The address that is being typed, its check, and the questions that are asked before a change. */
export function useServerConfig() {
    const { logout } = useAuth();
    const askBeforeLogout = useAskBeforeLogout();
    const [url, setUrl] = useState(getChosenServerUrl);
    const [isCustom, setCustom] = useState(isUsingCustomServer);
    const [usesVoice, setUsesVoice] = useState(shouldUseCustomServerForVoice);
    const whenShown = useWhenShown();
    const [error, setError] = useState('');
    const [isChecking, setChecking] = useState(false);

    // The three values are read back after the write instead of being derived from `chosen`. With
    // null, the field thus shows the address that `serverConfig` reports after the reset.
    const choose = (chosen: string | null) => {
        setServerUrl(chosen);
        setUrl(getChosenServerUrl());
        setCustom(isUsingCustomServer());
        setUsesVoice(shouldUseCustomServerForVoice());
    };
    // The old error goes first, so it does not stand beside a running check. The result is also
    // returned, because `save` cannot read the new `error` state within the same call.
    const check = async () => {
        setError('');
        setChecking(true);
        const result = await checkServer(url);
        setChecking(false);
        if (result !== 'valid') setError(t(REFUSALS[result]));
        return result === 'valid';
    };
    // `url` is the value from the render in which saving began, for the check and for `choose`
    // alike. Typing during the check therefore cannot slip in an address that was not checked.
    const save = async () => {
        if (!url.trim()) return tellFailure(t('server.enterServerUrl'));
        const form = validateServerUrl(url);
        if (!form.valid) return setError(form.error ?? t('errors.invalidFormat'));
        if (!(await check())) return;
        // The check may take a while, so the question waits until this screen is in front again.
        await whenShown();
        const isSure = await Modal.confirm(t('server.changeServer'), t('server.continueWithServer'), {
            confirmText: t('common.continue'),
            destructive: true,
        });
        if (isSure) choose(url);
    };
    const reset = async () => {
        const isSure = await Modal.confirm(t('server.resetToDefault'), t('server.resetServerDefault'), {
            confirmText: t('common.reset'),
            destructive: true,
        });
        if (isSure) choose(null);
    };
    // Runs only as the `leave` callback of `resetConnection`, so backing out of the dialog resets
    // nothing. The server choice and the log address are cleared before the logout begins.
    const [isLeaving, leave] = useJorviAction(async () => {
        choose(null);
        setLogServerUrl(null);
        await logout();
    });
    const resetConnection = () =>
        askBeforeLogout(
            {
                title: t('server.resetConnectionConfirmTitle'),
                body: t('server.resetConnectionConfirmBody'),
                confirmText: t('server.resetConnection'),
            },
            leave,
        );
    // An error belongs to the address that was checked, so the first edit removes it.
    const edit = (text: string) => {
        setUrl(text);
        setError('');
    };
    const switchVoice = (isOn: boolean) => {
        setUseCustomServerForVoice(isOn);
        setUsesVoice(isOn);
    };

    return { url, isCustom, usesVoice, error, isChecking, isLeaving, edit, save, reset, resetConnection, switchVoice };
}
