import { useEffect, useRef } from 'react';
import { View } from 'react-native';
import { PULSE, type PulseProps } from './Pulse.types';

/** Uses the browser's own animation, which leaves the main thread free. Reanimated would draw each frame on it. */
export function Pulse({ isPulsing, style }: PulseProps) {
    const view = useRef<View & HTMLElement>(null);
    useEffect(() => {
        const element = view.current;
        if (!isPulsing || !element) return;
        const pulse = element.animate(
            { opacity: [1, PULSE.faintest] },
            { duration: PULSE.duration, iterations: Infinity, direction: 'alternate', easing: 'ease-in-out' },
        );
        return () => {
            if (element.isConnected)
                element.animate({ opacity: [getComputedStyle(element).opacity, 1] }, PULSE.endDuration);
            pulse.cancel();
        };
    }, [isPulsing]);
    return <View ref={view} style={style} />;
}
