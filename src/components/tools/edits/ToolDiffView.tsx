import { use } from 'react';
import { PixelRatio, type StyleProp, type ViewStyle } from 'react-native';
import { DiffChunk } from '@/components/diff/DiffChunk';
import { SelectableTexts } from '@/components/kit/PiecewiseText';
import { useSetting } from '@/sync/storage/hooks/accountHooks';
import { ShownWhole } from '../card/ShownWhole';
import { useRoomAboveAnswers } from '../prompts/useRoomAboveAnswers';

/** How many diffs of one call are drawn in one turn of the event loop. */
export const DIFFS_AT_ONCE = 3;

const LINE_HEIGHT = 18;
/** The card's header, and the bar that counts the lines below the fold. */
const AROUND_LINES = 100;

/**
 * How many lines of a diff to show while it waits for permission, so that the file's name above the lines and the
 * answers below them can be seen together.
 */
function useAskedLines(isAsked: boolean): number {
    const free = useRoomAboveAnswers(isAsked) - AROUND_LINES;
    return Math.max(4, Math.floor(free / (LINE_HEIGHT * PixelRatio.getFontScale())));
}

interface Props {
    /** A patch names its file itself: if there is one, the texts and the file name are not used. */
    patch?: string;
    oldText?: string;
    newText?: string;
    fileName?: string;
    /** Default: as the setting says. */
    showLineNumbers?: boolean;
    style?: StyleProp<ViewStyle>;
}

export function ToolDiffView({ patch, oldText = '', newText = '', fileName, showLineNumbers, style }: Props) {
    const setting = useSetting('showLineNumbersInToolViews');
    const isOnPage = use(SelectableTexts);
    const isAsked = use(ShownWhole);
    const askedLines = useAskedLines(isAsked);
    const source = patch === undefined ? { oldText, newText, fileName: fileName || 'file.txt' } : { patch };
    return (
        <DiffChunk
            {...source}
            wrap={isAsked}
            {...(isAsked ? { collapseAfter: askedLines, foldsExactly: true } : { foldsProse: !isOnPage })}
            selectable={isOnPage}
            showLineNumbers={showLineNumbers ?? setting}
            style={style}
        />
    );
}
