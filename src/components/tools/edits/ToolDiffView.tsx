import { use } from 'react';
import type { StyleProp, ViewStyle } from 'react-native';
import { DiffChunk } from '@/components/diff/DiffChunk';
import { SelectableTexts } from '@/components/kit/PiecewiseText';
import { useSetting } from '@/sync/storage/hooks/accountHooks';

/** So many diffs of one call are drawn in a turn. */
export const DIFFS_AT_ONCE = 3;

interface Props {
    /** Where there is one, its own header names the file and the texts do not count. */
    patch?: string;
    oldText?: string;
    newText?: string;
    fileName?: string;
    /** As the setting says, unless given. */
    showLineNumbers?: boolean;
    style?: StyleProp<ViewStyle>;
}

export function ToolDiffView({ patch, oldText = '', newText = '', fileName, showLineNumbers, style }: Props) {
    const setting = useSetting('showLineNumbersInToolViews');
    const selectable = use(SelectableTexts);
    const source = patch === undefined ? { oldText, newText, fileName: fileName || 'file.txt' } : { patch };
    return (
        <DiffChunk
            {...source}
            wrap={false}
            selectable={selectable}
            showLineNumbers={showLineNumbers ?? setting}
            style={style}
        />
    );
}
