import { Text, type TextProps } from 'react-native';

/** One line that gives up its start when it is too long. */
export function StartShortenedText({ text, style }: { text: string; style: TextProps['style'] }) {
    return (
        <Text numberOfLines={1} ellipsizeMode="head" style={style}>
            {text}
        </Text>
    );
}
