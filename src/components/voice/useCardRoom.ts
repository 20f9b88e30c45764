import { useLayoutDimensions } from '@/components/kit/dimensions/useLayoutDimensions';
import { useKeyboardInset } from '@/hooks/useKeyboardInset';
import { useSafeArea } from '@/platform/screen/safeArea';

/** What header and composer leave for a card. */
export interface CardRoom {
    height: number;
    /** As on a phone that lies sideways: the buttons stand beside the words, since nobody would see them below. */
    isLow: boolean;
    /** The keyboard is up, and leaves too little for the composer and a long command above it. */
    isCrowded: boolean;
}

/** With its status line and its usage. */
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
