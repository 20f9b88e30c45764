import type { SystemDialog, SystemDialogButton } from './systemDialog.types';

interface Question {
    title: string;
    message?: string;
    buttons: SystemDialogButton[];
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
        const buttons = first.buttons.map((button) => ({
            ...button,
            onPress: () => {
                if (waiting[0] !== first) return;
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
            if (waiting.some((question) => question.title === title && question.message === message)) {
                // A quick second tap. Who asked waits for an answer all the same.
                buttons.find(({ style }) => style === 'cancel')?.onPress?.();
                return;
            }
            waiting.push({ title, message, buttons });
            if (waiting.length === 1) showFirst();
        },
        /** For when the app comes to the front: only the phone knows whether the dialog is still there. */
        showAgain: showFirst,
    };
}
