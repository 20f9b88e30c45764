import { useLayoutDimensions } from '@/components/kit/dimensions/useLayoutDimensions';
import { useKeyboardInset } from '@/hooks/useKeyboardInset';
import { useSafeArea } from '@/platform/screen/safeArea';

/** The room that header and composer leave for a card. */
export interface CardRoom {
    height: number;
    /**
     * True on a phone on its side: the buttons then stand beside the words, since below them they would be out of
     * sight.
     */
    isLow: boolean;
    /** The keyboard is open, and leaves too little height for the composer and a long command above it. */
    isCrowded: boolean;
}

/** The height of the composer, with its status line and its usage. */
const COMPOSER = 180;
const LEAST = 108;
const LOW = 200;
const LONG_COMMAND = 260;

export function useCardRoom(headerBottom: number): CardRoom {
    const { width, height } = useLayoutDimensions();
    const free = height - headerBottom - useSafeArea().bottom - COMPOSER;
    const keyboard = useKeyboardInset();
    return {
        height: Math.max(LEAST, free),
        isLow: free < LOW && width > height,
        isCrowded: keyboard > 0 && free - keyboard < LONG_COMMAND,
    };
}
