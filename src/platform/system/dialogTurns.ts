import { DOUBLE_TAP_MS, isDoubleTap } from '@/utils/input/doubleTap';
import type { SystemDialog, SystemDialogButton } from './systemDialog.types';

interface Question {
    title: string;
    message?: string;
    buttons: SystemDialogButton[];
    onWithdrawn?: () => void;
    askedAt: number;
}

/** Answers for the person, because the caller waits for an answer. */
function decline(buttons: SystemDialogButton[]): void {
    buttons.find(({ style }) => style === 'cancel')?.onPress?.();
}

/**
 * The phone can show only one dialog: a second one replaces the first without an answer, and one that is opened in the
 * background never shows. So dialogs wait in line, and each stays the first until one of its buttons is pressed.
 */
export function takeTurns(open: SystemDialog['show'], isInFront: () => boolean) {
    const waiting: Question[] = [];

    function showFirst(): void {
        const [first] = waiting;
        if (!first || !isInFront()) return;
        // A timer, and no comparison of times: a busy program handles a press late, but still before a timer that was
        // due after it.
        let isNew = true;
        setTimeout(() => {
            isNew = false;
        }, DOUBLE_TAP_MS);
        const buttons = first.buttons.map((button) => ({
            ...button,
            onPress: () => {
                if (waiting[0] !== first) return;
                // The dialog has only just come up, under a finger that meant something else. Any press closes a dialog
                // of the phone, so it is opened again.
                if (button.style === 'destructive' && isNew) return showFirst();
                waiting.shift();
                // Before the action: a dialog that the action opens shows by itself, and this call would open it a
                // second time.
                showFirst();
                button.onPress?.();
            },
        }));
        open(first.title, first.message, buttons);
    }

    return {
        show(
            title: string,
            message: string | undefined,
            buttons: SystemDialogButton[],
            onWithdrawn?: () => void,
        ): void {
            const isRepeat = (one: Question) =>
                one.title === title && one.message === message && isDoubleTap(one.askedAt);
            if (waiting.some(isRepeat)) {
                decline(buttons);
                return;
            }
            waiting.push({ title, message, buttons, onWithdrawn, askedAt: performance.now() });
            if (waiting.length === 1) showFirst();
        },
        withdrawAll(): void {
            for (const { buttons, onWithdrawn } of waiting.splice(0)) {
                if (onWithdrawn) onWithdrawn();
                else decline(buttons);
            }
        },
        /** To be called when the app comes to the front. Only the phone knows whether the dialog is still there. */
        showAgain: showFirst,
    };
}
