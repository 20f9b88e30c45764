import { createContext, use } from 'react';
import { selectingHold } from '@/platform/input/selectingHold';
import type { SelectingHold } from '@/platform/input/selectingHold.types';

/**
 * What a long press does on the message around. A link or an offered answer in the message takes all presses on it, so
 * it has to do the same.
 */
export const HoldAround = createContext<(() => void) | undefined>(undefined);

/**
 * For a link or an offered answer in a message: a long press selects the text where that is possible, and otherwise
 * does what it does on the message.
 */
export function useHoldInside(selectable: boolean): SelectingHold {
    const onLongPress = use(HoldAround);
    return selectable ? selectingHold : { onLongPress };
}
