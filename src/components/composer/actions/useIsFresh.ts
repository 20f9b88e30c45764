import { useEffect, useState } from 'react';
import { DOUBLE_TAP_MS } from '@/utils/input/doubleTap';

/** Whether something has been so for less time than a finger takes to come down again. */
export function useIsFresh(isSo: boolean): boolean {
    const [hasLasted, setLasted] = useState(false);
    useEffect(() => {
        if (!isSo) return;
        const timer = setTimeout(() => setLasted(true), DOUBLE_TAP_MS);
        return () => {
            clearTimeout(timer);
            setLasted(false);
        };
    }, [isSo]);
    return isSo && !hasLasted;
}
