import { createContext, use } from 'react';
import { selectingHold } from '@/platform/input/selectingHold';
import type { SelectingHold } from '@/platform/input/selectingHold.types';

/** What a hold does on the message around. A link or an answer in it takes the press, and with it the hold. */
export const HoldAround = createContext<(() => void) | undefined>(undefined);

/** For a link or an answer in a message: a hold selects the text where that is possible, and else acts on the message. */
export function useHoldInside(selectable: boolean): SelectingHold {
    const onLongPress = use(HoldAround);
    return selectable ? selectingHold : { onLongPress };
}
