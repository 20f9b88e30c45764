import { useIsFocused } from 'expo-router';
import { useHasLasted } from '@/hooks/useHasLasted';
import { useIsInBackground } from '@/hooks/useIsInBackground';
import { DOUBLE_TAP_MS } from '@/utils/input/doubleTap';

/** `what` while screen and app are in front, and otherwise false: what was prepared or covered nobody has seen. */
export function useInSight(what: string): string | false {
    const isInBackground = useIsInBackground();
    return useIsFocused() && !isInBackground && what;
}

/** Whether a control has not been in sight for long enough to be meant by anybody. It counts anew for another `what`. */
export function useIsNew(what: string): boolean {
    const inSight = useInSight(what);
    const hasLasted = useHasLasted(inSight, DOUBLE_TAP_MS);
    return inSight === false || !hasLasted;
}
