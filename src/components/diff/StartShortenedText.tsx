import type { TextProps } from 'react-native';
import { Text } from './rows/bareViews';

/** One line that gives up its start when it is too long. */
export function StartShortenedText({ text, style }: { text: string; style: TextProps['style'] }) {
    return (
        <Text numberOfLines={1} ellipsizeMode="head" style={style}>
            {text}
        </Text>
    );
}
