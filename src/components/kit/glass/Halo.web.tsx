import { View } from 'react-native';
import { useHasElapsed } from '../useHasElapsed';
import type { HaloProps } from './Halo.types';
import { haloGeometry } from './haloGeometry';

/**
 * Longer than a card takes to fade in. Meanwhile a browser cannot see the page behind the card, and a blur that is set
 * by then may stay empty for good.
 */
const FADE = 250;

/** A browser cannot mask with a view: two gradients, one for each direction, fade the edges. */
export function Halo({ blurIntensity, dimColor, expansion }: HaloProps) {
    const { reach } = haloGeometry(expansion);
    const isSettled = useHasElapsed(FADE);
    const fade = (direction: string) =>
        `linear-gradient(to ${direction}, transparent, #000 ${reach}px calc(100% - ${reach}px), transparent)`;
    // All on one element, because a child of a masked element cannot see the page to blur it.
    const style = {
        position: 'absolute',
        top: -reach,
        right: -reach,
        bottom: -reach,
        left: -reach,
        pointerEvents: 'none',
        backgroundColor: dimColor,
        backdropFilter: isSettled ? `blur(${blurIntensity * 0.2}px)` : 'none',
        maskImage: `${fade('right')}, ${fade('bottom')}`,
        maskComposite: 'intersect',
    } as object;
    return <View style={style} />;
}
