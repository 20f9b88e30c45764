/*
 * Loops the opacity of an empty view between full and faintest while it pulses, and eases it back
 * to full when the pulsing stops.
 */
import { useEffect } from 'react';
import Animated, { useAnimatedStyle, withTiming } from 'react-native-reanimated';
import { PULSE, type PulseProps } from './Pulse.types';
import { useLoop } from './useLoop';

const fading = { from: 1, to: PULSE.faintest, timing: { duration: PULSE.duration }, turnsBack: true };

export function Pulse({ isPulsing, style }: PulseProps) {
    const opacity = useLoop(isPulsing, fading);
    const pulsing = useAnimatedStyle(() => ({ opacity: opacity.get() }));
    useEffect(() => {
        // A cancelled loop leaves the opacity where it was, say at 0.6, so the way back starts
        // from there.
        if (!isPulsing && opacity.get() !== 1) opacity.set(withTiming(1, { duration: PULSE.endDuration }));
    }, [isPulsing, opacity]);
    return <Animated.View style={[pulsing, style]} />;
}
