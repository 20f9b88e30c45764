import { useLayoutEffect } from 'react';
import { fingers } from '@/utils/input/fingers';

/** Any device takes as long to draw: that counts for nothing. */
const TWO_FRAMES_MS = 34;

/** For whatever lies over other controls: when it goes, they have only just come into sight. */
export function useCover(): void {
    // It is in sight until a frame without it is drawn, which may take a slow device longer than a finger. The call of that
    // frame comes before it is drawn: only the next one tells that it was.
    useLayoutEffect(() => {
        return () => {
            const drawn = fingers.upheavals.begin();
            requestAnimationFrame(() => requestAnimationFrame(() => drawn(performance.now() - TWO_FRAMES_MS)));
        };
    }, []);
}
