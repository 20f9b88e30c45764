import type { StyleProp, ViewStyle } from 'react-native';

/** An empty view that fades and comes back, again and again. */
export interface PulseProps {
    isPulsing: boolean;
    style: StyleProp<ViewStyle>;
}

export const PULSE = { faintest: 0.3, duration: 1000, endDuration: 200 };
