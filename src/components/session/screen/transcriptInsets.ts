import { MOBILE_GLASS_HEADER_HEIGHT } from '@/constants/floatingHeader';

/**
 * Only on an upright phone do header and composer cover parts of the transcript. A large phone on its side counts as a
 * tablet.
 */
export type Posture = 'upright' | 'sideways' | 'tablet';

const GAP = 12;

interface Surroundings {
    posture: Posture;
    /** Inside another screen, which has the header. */
    embedded: boolean;
    safeTop: number;
    /** The height of what hangs below the header. */
    headerAccessoryHeight: number;
}

/**
 * How much the header covers of the transcript, and how much space the transcript keeps free above its oldest row. If
 * that is undefined, the transcript decides by itself.
 */
export function resolveTopInsets({ posture, embedded, safeTop, headerAccessoryHeight }: Surroundings) {
    const headerOverlayHeight = embedded ? 0 : safeTop + MOBILE_GLASS_HEADER_HEIGHT + headerAccessoryHeight;
    if (embedded || posture === 'sideways') return { headerOverlayHeight, topContentInset: GAP };
    return { headerOverlayHeight, topContentInset: posture === 'upright' ? headerOverlayHeight + GAP : undefined };
}
