import { createContext, memo, use, useMemo } from 'react';
import { Text, type TextProps, View } from 'react-native';
import { useProgressiveRows } from '@/hooks/useProgressiveRows';
import { drawTabs } from '@/platform/screen/drawnTabs';
import { textPieces } from '@/utils/strings/textPieces';

/** Whether texts can be selected where nothing else is said: on pages they can, in the transcript a finger scrolls. */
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
    // A text that grows at its end keeps what is drawn of it.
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

// Tabs are counted as slowly as letters are drawn: only those of a piece that shows.
const Piece = memo(({ text, ...look }: Props) => <Text {...look}>{drawTabs(text)}</Text>);
