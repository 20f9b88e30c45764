import { createContext, use } from 'react';
import { PixelRatio } from 'react-native';
import { useStore } from 'zustand';
import { useLayoutDimensions } from '@/components/kit/dimensions/useLayoutDimensions';
import { useSafeArea } from '@/platform/screen/safeArea';
import { BELOW_ANSWERS, NOT_MEASURED, OpenHeightContext } from './openHeight';

/** What header and composer take of the window, where no list has measured it. */
const AROUND_LIST = 230;
/** Until they are measured. */
const USUAL_ANSWERS = 146;

/** How high the answers of a card are, as it has measured them. */
export const AnswersHeight = createContext<number | null>(null);

/**
 * The height in which the beginning of what is asked can be seen together with its answers. Who does not ask is not
 * drawn anew when it changes.
 */
export function useRoomAboveAnswers(isAsked = true): number {
    const { height } = useLayoutDimensions();
    const { top, bottom } = useSafeArea();
    const measured = useStore(isAsked ? use(OpenHeightContext) : NOT_MEASURED);
    const open = measured ?? height - top - bottom - AROUND_LIST;
    return open - (use(AnswersHeight) ?? USUAL_ANSWERS * PixelRatio.getFontScale()) - BELOW_ANSWERS;
}
