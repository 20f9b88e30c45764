import { useIsFocused } from 'expo-router';
import { useHasLasted } from '@/hooks/useHasLasted';
import { useIsInBackground } from '@/hooks/useIsInBackground';
import { DOUBLE_TAP_MS } from '@/utils/input/doubleTap';

/**
 * Whether a control has not been in sight for long enough to be meant by anybody. It counts anew for another `what`, and
 * only while screen and app are in front: what was prepared or covered nobody has seen.
 */
export function useIsNew(what: string): boolean {
    const isInBackground = useIsInBackground();
    const isInFront = useIsFocused() && !isInBackground;
    const hasLasted = useHasLasted(isInFront && what, DOUBLE_TAP_MS);
    return !isInFront || !hasLasted;
}
