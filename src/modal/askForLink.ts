import { t } from '@/text/t';
import { Modal } from './Modal';

/** The link that a computer shows, without the blanks that come with a paste. Undefined when there is none. */
export async function askForLink(title: string, message: string, confirmText: string): Promise<string | undefined> {
    const placeholder = t('onboarding.pasteLinkPlaceholder');
    const cancelText = t('common.cancel');
    const typed = await Modal.prompt(title, message, { placeholder, cancelText, confirmText });
    return typed?.trim() || undefined;
}
