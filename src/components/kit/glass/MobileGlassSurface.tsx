/*
 * Draws a container in the theme's glass or card colour, with an optional sheen under its children
 * and an optional growth under the finger. Two choices are made apart from each other:
 * `interactive` and `material` pick the container, while `nativeEffect` picks the fill and whether
 * there is a sheen. When `enabled` is false, both fill and sheen are left out, but the growth
 * stays.
 */
import { LinearGradient } from 'expo-linear-gradient';
import type { ReactNode } from 'react';
import { type ColorValue, type GestureResponderEvent, View, type ViewProps } from 'react-native';
import Animated from 'react-native-reanimated';
import { StyleSheet, useUnistyles } from 'react-native-unistyles';
import { usePressScale } from '../buttons/usePressScale';

export interface MobileGlassSurfaceProps extends ViewProps {
    /** When false, a plain container without any fill. */
    enabled?: boolean;
    /** Grows a little under the finger. A static surface never does. */
    interactive?: boolean;
    /** Glass with its sheen, or the flat fill of cards. Follows `interactive` when not given. */
    nativeEffect?: boolean;
    material?: Material;
    /**
     * `intensity`, `glassEffectStyle` and `tintColor` have no effect: they are for glass that the system draws, and
     * this glass is drawn by the app, in the theme's colours.
     */
    intensity?: number;
    glassEffectStyle?: string;
    tintColor?: ColorValue;
    children?: ReactNode;
}

type Material = 'liquid' | 'static' | 'frosted';

export function MobileGlassSurface({ enabled = true, interactive = false, ...props }: MobileGlassSurfaceProps) {
    const { nativeEffect = interactive, material = 'liquid', style, children, ...others } = props;
    // Taken out so that `rest` carries only view props and touch handlers on to the container.
    const { intensity: _intensity, glassEffectStyle: _style, tintColor: _tintColor, ...rest } = others;
    // `static` wins over `interactive`. The two containers are different component types, so a
    // change between them while mounted makes React build the children anew, and their state is
    // lost.
    const Container = interactive && material !== 'static' ? PressScaleView : View;
    if (!enabled) {
        return (
            <Container {...rest} style={style}>
                {children}
            </Container>
        );
    }
    // The caller's style comes last and can replace the fill. The sheen is the first child, so
    // that the content is painted over it.
    return (
        <Container {...rest} style={[nativeEffect ? styles.glass : styles.plain, style]}>
            {nativeEffect ? <Sheen material={material} /> : null}
            {children}
        </Container>
    );
}

/**
 * Listens to raw touches instead of being a `Pressable`: these handlers do not claim the touch, so
 * buttons inside the surface still get their presses.
 */
function PressScaleView({ style, onTouchStart, onTouchEnd, onTouchCancel, ...rest }: ViewProps) {
    const { scaleStyle, grow, release } = usePressScale(1.035);
    // Serves both ends of a touch. When a scroll takes the touch over, it is cancelled and never
    // ends, so without the cancel handler nothing would call `release`.
    const releaseThen = (then: ViewProps['onTouchEnd']) => (event: GestureResponderEvent) => {
        release();
        then?.(event);
    };
    return (
        <Animated.View
            {...rest}
            style={[style, scaleStyle]}
            onTouchStart={(event) => {
                grow();
                onTouchStart?.(event);
            }}
            onTouchEnd={releaseThen(onTouchEnd)}
            onTouchCancel={releaseThen(onTouchCancel)}
        />
    );
}

const SHEEN = {
    light: ['rgba(255,255,255,0.76)', 'rgba(255,255,255,0.10)', 'rgba(255,255,255,0.42)'],
    dark: ['rgba(255,255,255,0.12)', 'rgba(255,255,255,0.018)', 'rgba(255,255,255,0.055)'],
} as const;

/**
 * Past the `liquid` case the material's name is the key into `styles`, so a new material needs a
 * style of the same name.
 */
function Sheen({ material }: { material: Material }) {
    return material === 'liquid' ? <LiquidSheen /> : <View style={styles[material]} />;
}

function LiquidSheen() {
    const { theme } = useUnistyles();
    return (
        <LinearGradient
            pointerEvents="none"
            colors={theme.dark ? SHEEN.dark : SHEEN.light}
            locations={[0, 0.48, 1]}
            start={{ x: 0, y: 0 }}
            end={{ x: 1, y: 1 }}
            style={StyleSheet.absoluteFill}
        />
    );
}

/**
 * Only `static` has its own radius. The other sheens follow rounded corners only where the
 * surface's style clips them.
 */
const styles = StyleSheet.create((theme) => ({
    glass: { backgroundColor: theme.colors.glass.background },
    plain: { backgroundColor: theme.colors.surface },
    static: {
        ...StyleSheet.absoluteFill,
        borderRadius: 999,
        pointerEvents: 'none',
        backgroundColor: theme.dark ? 'rgba(44, 44, 47, 0.40)' : 'rgba(0, 0, 0, 0.024)',
    },
    frosted: {
        ...StyleSheet.absoluteFill,
        pointerEvents: 'none',
        backgroundColor: theme.dark ? 'rgba(20, 20, 22, 0.82)' : 'rgba(255, 255, 255, 0.82)',
    },
}));
