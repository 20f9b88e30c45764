/*
 * Paints a decorative layer that fills its parent: a diagonal gradient of three theme colours,
 * with two round glows drawn over it near opposite corners. It takes no touches.
 */
import { LinearGradient } from 'expo-linear-gradient';
import { View } from 'react-native';
import { StyleSheet, useUnistyles } from 'react-native-unistyles';

/** The gradient behind a stack of screens, with two spots of light. */
export function MobileGlassBackdrop({ enabled = true }: { enabled?: boolean }) {
    const { glass } = useUnistyles().theme.colors;
    // Stands after the hook, because React needs the same hooks to run in every render.
    if (!enabled) return null;
    return (
        <View style={styles.layer}>
            <LinearGradient
                colors={glass.backdrop}
                locations={[0, 0.52, 1]}
                start={{ x: 0.05, y: 0 }}
                end={{ x: 0.95, y: 1 }}
                style={StyleSheet.absoluteFill}
            />
            <View style={styles.primaryGlow} />
            <View style={styles.secondaryGlow} />
        </View>
    );
}

/**
 * The glows hang over the edges and `layer` clips them: the first is 280 wide and lies 116 beyond
 * the right edge, so 164 points of its width show.
 */
const styles = StyleSheet.create((theme) => ({
    layer: { ...StyleSheet.absoluteFill, overflow: 'hidden', pointerEvents: 'none' },
    primaryGlow: {
        position: 'absolute',
        top: -96,
        right: -116,
        width: 280,
        height: 280,
        borderRadius: 999,
        backgroundColor: theme.colors.glass.glowPrimary,
    },
    secondaryGlow: {
        position: 'absolute',
        bottom: -148,
        left: -156,
        width: 320,
        height: 320,
        borderRadius: 999,
        backgroundColor: theme.colors.glass.glowSecondary,
    },
}));
