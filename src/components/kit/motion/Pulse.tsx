import { useEffect } from 'react';
import Animated, { useAnimatedStyle, useSharedValue, withRepeat, withTiming } from 'react-native-reanimated';
import { PULSE, type PulseProps } from './Pulse.types';

export function Pulse({ isPulsing, style }: PulseProps) {
    const opacity = useSharedValue(1);
    const pulsing = useAnimatedStyle(() => ({ opacity: opacity.get() }));
    useEffect(() => {
        if (isPulsing) opacity.set(withRepeat(withTiming(PULSE.faintest, { duration: PULSE.duration }), -1, true));
        else if (opacity.get() !== 1) opacity.set(withTiming(1, { duration: PULSE.endDuration }));
    }, [isPulsing, opacity]);
    return <Animated.View style={[pulsing, style]} />;
}
