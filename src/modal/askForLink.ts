import { t } from '@/text/t';
import { Modal } from './Modal';

/**
 * The link that a computer shows. Undefined when there is none. A terminal breaks it where its window ends, and the
 * paste brings the break along.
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
