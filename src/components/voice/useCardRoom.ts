import { useLayoutDimensions } from '@/components/kit/dimensions/useLayoutDimensions';
import { useSafeArea } from '@/platform/screen/safeArea';

/** What header and composer leave for a card. */
export interface CardRoom {
    height: number;
    /** As on a phone that lies sideways: the buttons stand beside the words, since nobody would see them below. */
    isLow: boolean;
}

/** With its status line and its usage. */
const COMPOSER = 180;
const LEAST = 108;
const LOW = 200;

export function useCardRoom(headerBottom: number): CardRoom {
    const { width, height } = useLayoutDimensions();
    const free = height - headerBottom - useSafeArea().bottom - COMPOSER;
    return { height: Math.max(LEAST, free), isLow: free < LOW && width > height };
}
