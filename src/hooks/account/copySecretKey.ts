import { formatSecretKeyForBackup } from '@/auth/secretKeyBackup';
import { copyAndTell } from '@/modal/copyAndTell';
import type { Credentials } from '@/sync/relay/credentials';
import { t } from '@/text/t';

/**
 * Copies the account's secret key, in the form for writing it down. Tells the user whether that worked, and resolves to
 * the same.
 */
export function copySecretKey({ secret }: Credentials): Promise<boolean> {
    return copyAndTell(
        () => formatSecretKeyForBackup(secret),
        t('settingsAccount.secretKeyCopied'),
        t('settingsAccount.secretKeyCopyFailed'),
    );
}
