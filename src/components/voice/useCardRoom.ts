import { useLayoutDimensions } from '@/components/kit/dimensions/useLayoutDimensions';
import { useKeyboardInset } from '@/hooks/useKeyboardInset';
import { useSafeArea } from '@/platform/screen/safeArea';

/** The room for a card between the header and the composer, which stands on the keyboard. */
export interface CardRoom {
    height: number;
    /**
     * There is little height. What is decided then comes first in a card, since nobody should approve what is out of
     * sight.
     */
    isScarce: boolean;
    /**
     * True on a phone on its side: the buttons then stand beside the words, since below them they would be out of
     * sight.
     */
    isLow: boolean;
    /** The composer gives way: somebody corrects words in a card, and the keyboard leaves no room for both. */
    isWithoutComposer: boolean;
    /** The keyboard is open, and leaves less than a card needs at least. */
    isTooLow: boolean;
}

/** The card's border, and the gaps above and below it. */
const AROUND = 20;
const LOW = 200;
const LONG_COMMAND = 260;
/** The title, and three lines of a command. */
const LEAST = 108;

export function useCardRoom(headerBottom: number, composerHeight: number, isCorrecting: boolean): CardRoom {
    const { width, height } = useLayoutDimensions();
    const keyboard = useKeyboardInset();
    const whole = height - headerBottom - useSafeArea().bottom - AROUND;
    const beside = whole - composerHeight;
    const isWithoutComposer = isCorrecting && keyboard > 0 && beside - keyboard < LONG_COMMAND;
    const free = (isWithoutComposer ? whole : beside) - keyboard;
    return {
        height: Math.max(LEAST, free),
        isScarce: free < LONG_COMMAND,
        isLow: beside < LOW && width > height,
        isWithoutComposer,
        isTooLow: keyboard > 0 && free < LEAST,
    };
}
