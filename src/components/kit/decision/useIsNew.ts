import { useIsFocused } from 'expo-router';
import { useHasLasted } from '@/hooks/useHasLasted';
import { useIsInBackground } from '@/hooks/useIsInBackground';
import { DOUBLE_TAP_MS } from '@/utils/input/doubleTap';

/**
 * Returns `what` while both the screen and the app are in front, and otherwise false: nobody has seen yet what stands
 * on a covered or a prepared screen.
 */
export function useInSight(what: string): string | false {
    const isInBackground = useIsInBackground();
    return useIsFocused() && !isInBackground && what;
}

/**
 * Whether a control has been in sight for too short a time to be meant by a press. The time begins anew when `what`
 * changes.
 */
export function useIsNew(what: string): boolean {
    const inSight = useInSight(what);
    const hasLasted = useHasLasted(inSight, DOUBLE_TAP_MS);
    return inSight === false || !hasLasted;
}
