import { account } from '@/auth/account';
import { isSecretInBase64 } from '@/auth/secretKeyBackup';
import { RoundButton } from '@/components/kit/buttons/RoundButton';
import { useDecision } from '@/components/kit/decision/useDecision';
import { copySecretKey } from '@/hooks/account/copySecretKey';
import { Modal } from '@/modal/Modal';
import { reloadApp } from '@/platform/app/appReload';
import type { Credentials } from '@/sync/relay/credentials';
import { t } from '@/text/t';
import { FailurePage } from './FailurePage';

interface Props {
    error: unknown;
    /** The credentials that the device still holds. */
    credentials: Credentials | null;
}

/** Shows when the app cannot start. Nothing of the account is deleted unless the user decides it. */
export function StartFailed({ error, credentials }: Props) {
    const { whenMeant } = useDecision('');
    const signOut = async () => {
        const isSure = await Modal.confirm('Sign out', t('settingsAccount.logoutConfirm'), {
            confirmText: 'Sign out',
            destructive: true,
        });
        if (isSure) await account.logout(credentials, () => {});
    };
    return (
        <FailurePage title="Ombrix could not start" error={error}>
            <RoundButton title="Try again" action={reloadApp} />
            {/* This device may have the only copy of the key, and no other screen can show it now. */}
            {credentials && isSecretInBase64(credentials.secret) ? (
                <RoundButton
                    title="Copy secret key"
                    display="inverted"
                    size="normal"
                    onPress={whenMeant(() => void copySecretKey(credentials))}
                />
            ) : null}
            {credentials ? <RoundButton title="Sign out" display="inverted" size="normal" action={signOut} /> : null}
        </FailurePage>
    );
}
