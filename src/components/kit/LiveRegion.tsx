import { View, type ViewProps } from 'react-native';

interface Props extends ViewProps {
    /** For words that stand elsewhere on the screen too: it is heard, and takes no room. */
    isOutOfSight?: boolean;
}

/**
 * What changes in here a screen reader tells by itself. It has to be there before its words, which are not told
 * otherwise, and outside of what fades. The phone leaves out views that only lay out, and with them what they say of
 * themselves, so it is kept by force.
 */
export function LiveRegion({ isOutOfSight = false, style, ...view }: Props) {
    return <View {...view} {...told} {...(isOutOfSight && mark)} style={isOutOfSight ? outOfSight : style} />;
}

const told = { 'aria-live': 'polite', collapsable: false } as const;

/** So that a test which looks for words on the screen passes over these. */
const mark = { testID: 'only-heard' } as const;

// Not of opacity 0, which counts as absent.
const outOfSight = { position: 'absolute', width: 1, height: 1, overflow: 'hidden', pointerEvents: 'none' } as const;
