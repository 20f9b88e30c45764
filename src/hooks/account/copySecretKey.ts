import { formatSecretKeyForBackup } from '@/auth/secretKeyBackup';
import { copyAndTell } from '@/modal/copyAndTell';
import type { Credentials } from '@/sync/relay/credentials';
import { t } from '@/text/t';

/** Puts the account's secret key on the clipboard, in the form for writing down. Tells how it went, and gives it. */
export function copySecretKey({ secret }: Credentials): Promise<boolean> {
    return copyAndTell(
        () => formatSecretKeyForBackup(secret),
        t('settingsAccount.secretKeyCopied'),
        t('settingsAccount.secretKeyCopyFailed'),
    );
}
