import { t } from '@/text/t';
import { Modal } from './Modal';

/** Says what went wrong. There is nothing to decide. */
export function tellFailure(message: string): void {
    Modal.alert(t('common.error'), message, [{ text: t('common.ok'), style: 'cancel' }]);
}
