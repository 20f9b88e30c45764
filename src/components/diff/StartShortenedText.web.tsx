import { Text, type TextProps } from 'react-native';

/** A browser shortens only the end of a line. So the line runs from the right, and the text in it from the left. */
export function StartShortenedText({ text, style }: { text: string; style: TextProps['style'] }) {
    return (
        <Text numberOfLines={1} style={style} {...{ dir: 'rtl' }}>
            <bdi dir="ltr">{text}</bdi>
        </Text>
    );
}
