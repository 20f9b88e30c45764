import { useLayoutEffect } from 'react';
import { fingers } from '@/utils/input/fingers';

/**
 * The two frames that are waited for below take this long on every device. Only what a slow device needs beyond that
 * counts.
 */
const TWO_FRAMES_MS = 34;

/**
 * For a view that lies over other controls, such as a dialog. When it goes, the controls below have only just come into
 * sight, and a tap that was already on its way must not press them.
 */
export function useCover(): void {
    // The view stays visible until a frame without it is drawn, and on a slow device a second tap may be quicker than
    // that. `requestAnimationFrame` calls back before it draws its frame, so only the second callback knows that the
    // first frame was drawn.
    useLayoutEffect(() => {
        return () => {
            const drawn = fingers.upheavals.begin();
            requestAnimationFrame(() => requestAnimationFrame(() => drawn(performance.now() - TWO_FRAMES_MS)));
        };
    }, []);
}
