import { tellFailure } from '@/modal/tellFailure';
import { clipboard } from '@/platform/input/clipboard';
import { t } from '@/text/t';

/** Returns whether the clipboard took the text. If not, the user has been told. */
export async function copyMessage(text: string): Promise<boolean> {
    try {
        await clipboard.writeText(text);
        return true;
    } catch (error) {
        console.error('Failed to copy message:', error);
        tellFailure(t('textSelection.failedToCopy'));
        return false;
    }
}
