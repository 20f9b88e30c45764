import { memo, useMemo } from 'react';
import { Text, type TextProps, View } from 'react-native';
import { useProgressiveRows } from '@/hooks/useProgressiveRows';
import { textPieces } from '@/utils/strings/textPieces';

interface Props extends Pick<TextProps, 'style' | 'selectable'> {
    text: string;
}

/**
 * A text of any length. A long one is drawn in pieces, the first at once and the others turn by turn; nothing is cut.
 * Each piece gets `style`, so margins and padding belong on a view around it.
 */
export function PiecewiseText({ text, style, selectable }: Props) {
    const pieces = useMemo(() => textPieces(text), [text]);
    // A text that grows at its end keeps what is drawn of it.
    const mounted = useProgressiveRows(pieces, 1, 1, pieces[0]);
    return (
        <View>
            {mounted.map((piece, index) => (
                // biome-ignore lint/suspicious/noArrayIndexKey: pieces have no identity beside their place
                <Piece key={index} text={piece} style={style} selectable={selectable} />
            ))}
        </View>
    );
}

const Piece = memo(({ text, ...look }: Props) => <Text {...look}>{text}</Text>);
