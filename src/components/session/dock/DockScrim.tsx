import { LinearGradient } from 'expo-linear-gradient';
import { useUnistyles } from 'react-native-unistyles';

const COLORS = {
    dark: ['rgba(0, 0, 0, 0)', 'rgba(0, 0, 0, 0.20)', 'rgba(0, 0, 0, 0.66)'],
    light: ['rgba(255, 255, 255, 0)', 'rgba(255, 255, 255, 0.18)', 'rgba(255, 255, 255, 0.74)'],
} as const;
const STOPS = [0, 0.42, 1] as const;
/** How far above the dock the transcript begins to fade. */
const LEAD = 28;

const place = { position: 'absolute', top: -LEAD, left: 0, right: 0, pointerEvents: 'none' } as const;

/**
 * Fades the transcript out where it continues behind the dock. As a part of the dock, it grows with it without a
 * render.
 */
export function DockScrim({ below }: { below: number }) {
    const { dark } = useUnistyles().theme;
    return (
        <LinearGradient
            colors={dark ? COLORS.dark : COLORS.light}
            locations={STOPS}
            style={[place, { bottom: -below }]}
        />
    );
}
