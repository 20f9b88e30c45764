import { useIsLandscape, useIsLowWindow } from '@/components/kit/dimensions/useLayoutDimensions';

/** Whether answers stand side by side: below what they answer, a phone on its side has no room for a column of them. */
export function useAnswersInRows(): boolean {
    const isLow = useIsLowWindow();
    return useIsLandscape() && isLow;
}
