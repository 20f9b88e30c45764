import { formatSecretKeyForBackup } from '@/auth/secretKeyBackup';
import { Modal } from '@/modal/Modal';
import { tellFailure } from '@/modal/tellFailure';
import { clipboard } from '@/platform/input/clipboard';
import type { Credentials } from '@/sync/relay/credentials';
import { t } from '@/text/t';

/** Puts the account's secret key on the clipboard, in the form for writing down. Tells how it went, and gives it. */
export async function copySecretKey({ secret }: Credentials): Promise<boolean> {
    try {
        await clipboard.writeText(formatSecretKeyForBackup(secret));
    } catch {
        tellFailure(t('settingsAccount.secretKeyCopyFailed'));
        return false;
    }
    Modal.alert(t('common.success'), t('settingsAccount.secretKeyCopied'));
    return true;
}
