import { clipboard } from '@/platform/input/clipboard';
import { t } from '@/text/t';
import { Modal } from './Modal';
import { tellFailure } from './tellFailure';

/** Puts a text on the clipboard, tells how it went, and gives that. A text that cannot be made is a failure too. */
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
