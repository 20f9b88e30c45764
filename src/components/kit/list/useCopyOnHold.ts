/*
 * Copies a row's text when a hold lasts 500 ms, or at once through `copyNow`. `endHold` and
 * unmounting both clear the pending timer. Either way ends in `copyText`, which tells the user of
 * success or failure itself.
 */
import { useEffect, useRef } from 'react';
import { Modal } from '@/modal/Modal';
import { tellFailure } from '@/modal/tellFailure';
import { clipboard } from '@/platform/input/clipboard';
import { t } from '@/text/t';
import { type CopyableRow, textToCopy } from './copyOnHold';

const HOLD = 500;

async function copyText(row: CopyableRow): Promise<void> {
    try {
        await clipboard.writeText(textToCopy(row));
        Modal.alert(t('common.copied'), t('items.copiedToClipboard', { label: row.title }));
    } catch (error) {
        console.error('Failed to copy:', error);
        tellFailure(t('textSelection.failedToCopy'));
    }
}

/** Copies a row's text once a finger has rested on the row. */
export function useCopyOnHold(row: CopyableRow) {
    const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
    const endHold = () => clearTimeout(timer.current);
    useEffect(() => () => clearTimeout(timer.current), []);
    return {
        startHold: () => {
            // A second start without an end would otherwise lose the first timer's id, and the
            // text would be copied twice.
            endHold();
            timer.current = setTimeout(() => copyText(row), HOLD);
        },
        endHold,
        copyNow: () => copyText(row),
    };
}
