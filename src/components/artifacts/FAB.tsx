/*
 * Pins a round glass button to the bottom right corner and hands each press to the caller. The
 * icon has no words, so the label is what a screen reader announces.
 */
import { Pressable } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { MobileGlassSurface } from '@/components/kit/glass/MobileGlassSurface';
import { Icon } from '@/components/kit/Icon';

/**
 * FAB_CLEARANCE comes to 56 + 16 = 72. It leaves out the bottom inset, which the place style adds
 * on its own.
 */
const SIZE = 56;
const MARGIN = 16;
/** The space that a list keeps free at its end, for this button. */
export const FAB_CLEARANCE = SIZE + MARGIN;

/** The round add button that floats over a list. */
export function FAB({ label, onPress }: { label: string; onPress: () => void }) {
    return (
        <Pressable
            role="button"
            aria-label={label}
            style={({ pressed }) => [styles.place, pressed && styles.pressed]}
            onPress={onPress}
        >
            <MobileGlassSurface nativeEffect material="frosted" style={styles.disc}>
                <Icon name="add" size={28} />
            </MobileGlassSurface>
        </Pressable>
    );
}

/**
 * The bottom offset follows the inset of the device: with an inset of 34 the button sits 16 + 34 =
 * 50 above the edge.
 */
const styles = StyleSheet.create((theme, rt) => ({
    place: { position: 'absolute', right: MARGIN, bottom: MARGIN + rt.insets.bottom },
    pressed: { opacity: 0.72, transform: [{ scale: 0.97 }] },
    disc: {
        width: SIZE,
        height: SIZE,
        alignItems: 'center',
        justifyContent: 'center',
        overflow: 'hidden',
        borderRadius: SIZE / 2,
        borderWidth: StyleSheet.hairlineWidth,
        borderColor: theme.colors.divider,
        boxShadow: '0 2px 10px rgba(0, 0, 0, 0.18)',
    },
}));
