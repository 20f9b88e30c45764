import type { TextProps } from 'react-native';
import { Text } from './rows/bareViews';

/** One line of text, whose start is cut off when it is too long. */
export function StartShortenedText({ text, style }: { text: string; style: TextProps['style'] }) {
    return (
        <Text numberOfLines={1} ellipsizeMode="head" style={style}>
            {text}
        </Text>
    );
}
