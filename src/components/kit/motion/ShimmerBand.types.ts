/*
 * The props of a shimmering label, and the measured width that its band needs besides.
 */
import type { StyleProp, TextStyle } from 'react-native';

export interface ShimmerLabel {
    text: string;
    style?: StyleProp<TextStyle>;
    baseColor: string;
    highlightColor: string;
}

export interface ShimmerBandProps extends ShimmerLabel {
    /**
     * Both the band's width and the length of its path follow from this.
     */
    labelWidth: number;
}
