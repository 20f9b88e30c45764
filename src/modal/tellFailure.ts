import { t } from '@/text/t';
import { Modal } from './Modal';

/** Says what went wrong, in a dialog with nothing to decide. */
export function tellFailure(message: string): void {
    Modal.alert(t('common.error'), message, [{ text: t('common.ok'), style: 'cancel' }]);
}
