import { Pressable, type StyleProp, View, type ViewStyle } from 'react-native';
import Animated from 'react-native-reanimated';
import { StyleSheet } from 'react-native-unistyles';
import { overlayExit } from '../motion/motion';
import { useFadeIn } from '../motion/useFadeIn';
import { Blur } from './Blur';

interface BackdropProps {
    dimColor?: string;
    onPress?: () => void;
    style?: StyleProp<ViewStyle>;
}

/** The blurred, dimmed page behind a dialog. */
export function AnimatedBlurBackdrop(props: BackdropProps & { blurIntensity?: number; interactive?: boolean }) {
    const { blurIntensity = 42, interactive = true, dimColor, onPress, style } = props;
    const arriving = useFadeIn();
    return (
        <Animated.View exiting={overlayExit} style={[styles.layer, style, arriving]}>
            <Blur intensity={blurIntensity} material="regular" otherwise={<View style={styles.veil} />} />
            <View style={[styles.dim, dimColor != null && { backgroundColor: dimColor }]} />
            {interactive ? <PressArea onPress={onPress} /> : null}
        </Animated.View>
    );
}

/** The clear layer under a menu: a tap beside the menu closes it. */
export function AnimatedClickAwayBackdrop(props: BackdropProps & { exitImmediately?: boolean }) {
    const { exitImmediately = false, dimColor = 'transparent', onPress, style } = props;
    const arriving = useFadeIn();
    return (
        <Animated.View exiting={exitImmediately ? undefined : overlayExit} style={[styles.layer, style, arriving]}>
            {dimColor === 'transparent' ? null : <View style={[styles.dim, { backgroundColor: dimColor }]} />}
            <PressArea onPress={onPress} />
        </Animated.View>
    );
}

/** Keyboards and screen readers skip this area: their users close the overlay by its buttons, Escape or Back. */
function PressArea({ onPress }: { onPress?: () => void }) {
    return <Pressable accessible={false} tabIndex={-1} style={styles.pressArea} onPress={onPress} />;
}

const styles = StyleSheet.create((theme) => ({
    layer: { ...StyleSheet.absoluteFill, pointerEvents: 'box-none', _web: { pointerEvents: 'none' } },
    dim: {
        ...StyleSheet.absoluteFill,
        pointerEvents: 'none',
        backgroundColor: theme.dark ? 'rgba(0, 0, 0, 0.34)' : 'rgba(255, 255, 255, 0.18)',
    },
    // Dialogs are translucent: without a blur the page's text must not mix with theirs.
    veil: {
        ...StyleSheet.absoluteFill,
        opacity: 0.7,
        pointerEvents: 'none',
        backgroundColor: theme.colors.groupped.background,
    },
    pressArea: { ...StyleSheet.absoluteFill, pointerEvents: 'auto', _web: { cursor: 'auto', outlineStyle: 'none' } },
}));
