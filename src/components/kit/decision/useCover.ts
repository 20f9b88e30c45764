import { useLayoutEffect } from 'react';
import { fingers } from '@/utils/input/fingers';

/** For whatever lies over other controls: when it goes, they have only just come into sight. */
export function useCover(): void {
    // It is in sight until the next frame, which may take a slow device longer than a finger.
    useLayoutEffect(() => {
        return () => {
            const drawn = fingers.upheavals.begin();
            requestAnimationFrame(() => drawn());
        };
    }, []);
}
