import { PixelRatio } from 'react-native';
import { useLayoutDimensions } from '@/components/kit/dimensions/useLayoutDimensions';
import { useSafeArea } from '@/platform/screen/safeArea';
import { useAnswersInRows } from './useAnswersInRows';

/** What header, composer, and the answers in rows or in a column take of the window's height. */
const AROUND = { rows: 300, column: 380 };
/** By so much more for letters of twice the size. */
const GROWTH = 150;

/** The height in which the beginning of what is asked stands in the window together with its answers. */
export function useRoomAboveAnswers(): number {
    const { height } = useLayoutDimensions();
    const { top, bottom } = useSafeArea();
    const around = AROUND[useAnswersInRows() ? 'rows' : 'column'];
    return height - top - bottom - around - GROWTH * (PixelRatio.getFontScale() - 1);
}
