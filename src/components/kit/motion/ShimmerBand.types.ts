import type { StyleProp, TextStyle } from 'react-native';
import type { SharedValue } from 'react-native-reanimated';

export interface ShimmerLabel {
    text: string;
    style?: StyleProp<TextStyle>;
    baseColor: string;
    highlightColor: string;
}

export interface ShimmerBandProps extends ShimmerLabel {
    labelWidth: number;
    /** Of the loop, from 0 to 1. */
    progress: SharedValue<number>;
}
