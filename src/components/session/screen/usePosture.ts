/*
 * Sorts the window into one of three postures, asking for a tablet first, so orientation matters
 * only otherwise.
 */
import { useIsLandscape, useIsTablet } from '@/components/kit/dimensions/useLayoutDimensions';
import type { Posture } from './transcriptInsets';

export function usePosture(): Posture {
    const isTablet = useIsTablet();
    const isLandscape = useIsLandscape();
    if (isTablet) return 'tablet';
    return isLandscape ? 'sideways' : 'upright';
}
