import { MOBILE_GLASS_HEADER_HEIGHT } from '@/constants/floatingHeader';

/** Only on an upright phone do header and composer lie over the transcript. A large phone on its side is a tablet. */
export type Posture = 'upright' | 'sideways' | 'tablet';

const GAP = 12;

interface Surroundings {
    posture: Posture;
    /** Inside another screen, which has the header. */
    embedded: boolean;
    safeTop: number;
    /** What hangs below the header. */
    headerAccessoryHeight: number;
}

/** What the transcript keeps free beyond its oldest row, where it has no rule of its own, and what covers it there. */
export function resolveTopInsets({ posture, embedded, safeTop, headerAccessoryHeight }: Surroundings) {
    const headerOverlayHeight = embedded ? 0 : safeTop + MOBILE_GLASS_HEADER_HEIGHT + headerAccessoryHeight;
    if (embedded || posture === 'sideways') return { headerOverlayHeight, topContentInset: GAP };
    return { headerOverlayHeight, topContentInset: posture === 'upright' ? headerOverlayHeight + GAP : undefined };
}
