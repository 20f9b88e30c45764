import { createContext, memo, use, useMemo } from 'react';
import { Text, type TextProps, View } from 'react-native';
import { useProgressiveRows } from '@/hooks/useProgressiveRows';
import { drawTabs } from '@/platform/screen/drawnTabs';
import { textPieces } from '@/utils/strings/textPieces';

/**
 * Whether texts inside can be selected if they do not say so themselves. On pages they can. In the transcript they
 * cannot, because a finger on a text has to scroll there.
 */
export const SelectableTexts = createContext(false);

interface Props extends Pick<TextProps, 'style' | 'selectable'> {
    text: string;
}

/**
 * A text of any length. A long one is drawn in pieces, the first at once and the others turn by turn; nothing is cut.
 * Each piece gets `style`, so margins and padding belong on a view around it.
 */
export function PiecewiseText({ text, style, selectable }: Props) {
    const isOnPage = use(SelectableTexts);
    const pieces = useMemo(() => textPieces(text), [text]);
    // The first piece is the key, so that a text which grows at its end keeps the pieces that are drawn already.
    const mounted = useProgressiveRows(pieces, 1, 1, pieces[0]);
    return (
        <View>
            {mounted.map((piece, index) => (
                // biome-ignore lint/suspicious/noArrayIndexKey: pieces have no identity beside their place
                <Piece key={index} text={piece} style={style} selectable={selectable ?? isOnPage} />
            ))}
        </View>
    );
}

// Replacing tabs takes as long as drawing the letters, so it is done only for the pieces that are drawn.
const Piece = memo(({ text, ...look }: Props) => <Text {...look}>{drawTabs(text)}</Text>);
