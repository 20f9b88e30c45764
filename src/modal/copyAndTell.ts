import { clipboard } from '@/platform/input/clipboard';
import { t } from '@/text/t';
import { Modal } from './Modal';
import { tellFailure } from './tellFailure';

/**
 * Copies a text, tells the user whether that worked, and returns true if it did. If `makeText` throws, that counts as a
 * failure too.
 */
export async function copyAndTell(makeText: () => string, success: string, failure: string): Promise<boolean> {
    try {
        await clipboard.writeText(makeText());
    } catch {
        tellFailure(failure);
        return false;
    }
    Modal.alert(t('common.success'), success);
    return true;
}
