import { useState } from 'react';
import { Modal } from '@/modal/Modal';
import { t } from '@/text/t';
import { JorviError } from '@/utils/jorviError';
import { createSingleFlight } from '@/utils/singleFlight';

function tell(error: unknown): void {
    const message = error instanceof JorviError ? error.message : t('errors.unknownError');
    Modal.alert(t('common.error'), message, [{ text: t('common.ok'), style: 'cancel' }]);
}

/** What a person starts on a screen: `[isBusy, run]`. It runs once at a time, and a failure is told in a dialog. */
export function useJorviAction(action: () => Promise<unknown>): [isBusy: boolean, run: () => void] {
    const [isBusy, setBusy] = useState(false);
    const [runOnce] = useState(() => createSingleFlight(setBusy));
    return [isBusy, () => void runOnce(action, tell)];
}
