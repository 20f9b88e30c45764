import { Fragment, memo } from 'react';
import { type StyleProp, View, type ViewStyle } from 'react-native';
import type { DiffFile, DiffSource } from '@/diff/model';
import { isProse, proseFold } from '@/diff/rows/prose';
import { hasSeveralHunks } from '@/diff/rows/visibleRows';
import { useProgressiveRows } from '@/hooks/useProgressiveRows';
import { DiffFileHeader } from './DiffFileHeader';
import { DiffFileView, type DiffFileViewProps } from './DiffFileView';
import { useDiffDocument } from './useDiffDocument';

interface DiffChunkProps
    extends Pick<
        DiffFileViewProps,
        'showLineNumbers' | 'wrap' | 'split' | 'collapseAfter' | 'foldsExactly' | 'fontSize' | 'selectable'
    > {
    /** Unless the patch is empty, it is shown instead of the two texts. */
    patch?: string;
    oldText?: string;
    newText?: string;
    /** The path of the two texts. Its name tells their language. */
    fileName?: string;
    contextLines?: number;
    /** Folds prose early, because what follows the chunk should not lie many screens away. */
    foldsProse?: boolean;
    style?: StyleProp<ViewStyle>;
}

/** A patch may hold hundreds of files, so they are mounted a few at a time. */
const FILES_PER_TURN = 4;

function sourceOf({ patch, oldText, newText, fileName }: DiffChunkProps): DiffSource | null {
    if (patch) return { kind: 'patch', patch };
    if (oldText === undefined && newText === undefined) return null;
    return { kind: 'contents', path: fileName || 'file.txt', oldText: oldText ?? '', newText: newText ?? '' };
}

/**
 * A patch or two texts as a folded diff inside a card. Each of several files has its name above it. Without any file
 * the chunk takes no room.
 */
export const DiffChunk = memo((props: DiffChunkProps) => {
    const { showLineNumbers, wrap, split, fontSize, collapseAfter = 80, foldsExactly, selectable } = props;
    const foldOf = (file: DiffFile) =>
        props.foldsProse && isProse(file)
            ? { collapseAfter: proseFold(file.rows), foldsExactly: true }
            : { collapseAfter, foldsExactly };
    const { files } = useDiffDocument(sourceOf(props), { contextLines: props.contextLines });
    const mounted = useProgressiveRows(files, FILES_PER_TURN, FILES_PER_TURN, files[0]?.path ?? '');
    if (files.length === 0) return null;
    return (
        <View style={props.style}>
            {mounted.map((file, index) => (
                // biome-ignore lint/suspicious/noArrayIndexKey: a patch may name a path twice
                <Fragment key={`${file.path}:${index}`}>
                    {files.length > 1 ? <DiffFileHeader file={file} wrap={wrap} /> : null}
                    <DiffFileView
                        file={file}
                        showHunkHeaders={hasSeveralHunks(file.rows)}
                        {...{ showLineNumbers, wrap, split, fontSize, selectable }}
                        {...foldOf(file)}
                    />
                </Fragment>
            ))}
        </View>
    );
});
