import type { TextProps } from 'react-native';
import { LineText } from './rows/LineText';

/** A browser shortens only the end of a line. So the line runs from the right, and the text in it from the left. */
export function StartShortenedText({ text, style }: { text: string; style: TextProps['style'] }) {
    return (
        <LineText style={style} {...{ dir: 'rtl' }}>
            <bdi dir="ltr">{text}</bdi>
        </LineText>
    );
}
