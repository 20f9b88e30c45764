import type { TextProps } from 'react-native';
import { LineText } from './rows/LineText';

/**
 * A browser can only cut off the end of a line. So the line runs from right to left, and the text in it from left to
 * right.
 */
export function StartShortenedText({ text, style }: { text: string; style: TextProps['style'] }) {
    return (
        <LineText style={style} {...{ dir: 'rtl' }}>
            <bdi dir="ltr">{text}</bdi>
        </LineText>
    );
}
