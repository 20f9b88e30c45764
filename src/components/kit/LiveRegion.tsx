import { View, type ViewProps } from 'react-native';

interface Props extends ViewProps {
    /** For words that also stand elsewhere on the screen: here they are only read out, and nobody sees them. */
    isOutOfSight?: boolean;
}

/**
 * A screen reader announces by itself what changes in here. Mount the region before its words, because words that come
 * together with it are not announced. Keep it outside of views that fade. `collapsable={false}` is for the phone, which
 * drops views that only lay out their children, and their `aria-live` with them.
 */
export function LiveRegion({ isOutOfSight = false, style, ...view }: Props) {
    return <View {...view} {...told} {...(isOutOfSight && mark)} style={isOutOfSight ? outOfSight : style} />;
}

const told = { 'aria-live': 'polite', collapsable: false } as const;

/** Lets a test that looks for words on the screen skip these. */
const mark = { testID: 'only-heard' } as const;

// Not hidden by opacity 0: a screen reader ignores such a view.
const outOfSight = { position: 'absolute', width: 1, height: 1, overflow: 'hidden', pointerEvents: 'none' } as const;
