import { DOUBLE_TAP_MS, isDoubleTap } from '@/utils/input/doubleTap';
import type { SystemDialog, SystemDialogButton } from './systemDialog.types';

interface Question {
    title: string;
    message?: string;
    buttons: SystemDialogButton[];
    askedAt: number;
}

/** Who asked waits for an answer. */
function decline(buttons: SystemDialogButton[]): void {
    buttons.find(({ style }) => style === 'cancel')?.onPress?.();
}

/**
 * The phone has room for a single dialog: a second one takes the first away without an answer, and one that is asked for
 * in the background never shows. So they take turns, and each stays until one of its buttons is pressed.
 */
export function takeTurns(open: SystemDialog['show'], isInFront: () => boolean) {
    const waiting: Question[] = [];

    function showFirst(): void {
        const [first] = waiting;
        if (!first || !isInFront()) return;
        // By a timer and not by the clock: a busy program hears late of a press, but of what came first it hears first.
        let isNew = true;
        setTimeout(() => {
            isNew = false;
        }, DOUBLE_TAP_MS);
        const buttons = first.buttons.map((button) => ({
            ...button,
            onPress: () => {
                if (waiting[0] !== first) return;
                // It came up under a finger that meant something else, and the phone closes it at any press.
                if (button.style === 'destructive' && isNew) return showFirst();
                waiting.shift();
                // Before the action, which may have something to say itself.
                showFirst();
                button.onPress?.();
            },
        }));
        open(first.title, first.message, buttons);
    }

    return {
        show(title: string, message: string | undefined, buttons: SystemDialogButton[]): void {
            const isRepeat = (one: Question) =>
                one.title === title && one.message === message && isDoubleTap(one.askedAt);
            if (waiting.some(isRepeat)) {
                decline(buttons);
                return;
            }
            waiting.push({ title, message, buttons, askedAt: performance.now() });
            if (waiting.length === 1) showFirst();
        },
        withdrawAll(): void {
            for (const { buttons } of waiting.splice(0)) decline(buttons);
        },
        /** For when the app comes to the front: only the phone knows whether the dialog is still there. */
        showAgain: showFirst,
    };
}
