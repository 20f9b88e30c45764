import { createContext, use } from 'react';
import { PixelRatio } from 'react-native';
import { useStore } from 'zustand';
import { useLayoutDimensions } from '@/components/kit/dimensions/useLayoutDimensions';
import { useSafeArea } from '@/platform/screen/safeArea';
import { BELOW_ANSWERS, NOT_MEASURED, OpenHeightContext } from './openHeight';

/** The height of header and composer together, assumed where no list has measured what they cover. */
const AROUND_LIST = 230;
/** The height of a card's answers, assumed until they are measured. */
const USUAL_ANSWERS = 146;

/** The measured height of a card's answers. */
export const AnswersHeight = createContext<number | null>(null);

/**
 * The height that is left above a card's answers, in which the beginning of the request has to be seen. With `isAsked`
 * off, the caller does not render again when the open height changes.
 */
export function useRoomAboveAnswers(isAsked = true): number {
    const { height } = useLayoutDimensions();
    const { top, bottom } = useSafeArea();
    const measured = useStore(isAsked ? use(OpenHeightContext) : NOT_MEASURED);
    const open = measured ?? height - top - bottom - AROUND_LIST;
    return open - (use(AnswersHeight) ?? USUAL_ANSWERS * PixelRatio.getFontScale()) - BELOW_ANSWERS;
}
