import { t } from '@/text/t';
import { Modal } from './Modal';

/**
 * Asks for the link that a computer shows. Resolves to undefined if the user gives none. A terminal breaks a long link
 * into lines, and the line breaks are pasted with it, so all blanks are removed.
 */
export async function askForLink(
    title: string,
    message: string,
    confirmText: string,
    placeholder = t('onboarding.pasteLinkPlaceholder'),
): Promise<string | undefined> {
    const cancelText = t('common.cancel');
    const typed = await Modal.prompt(title, message, { placeholder, cancelText, confirmText });
    return typed?.replace(/\s/g, '') || undefined;
}
