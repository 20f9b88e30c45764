/*
 * Shows a call whose input carries a unified diff, in one view framed as a section and in another
 * framed as a file's card. Both read the input in the same way and pass the patch and its path to
 * HeadedDiff, which decides whether a header belongs above the diff.
 */
import { memo, use } from 'react';
import { DiffFileHeader } from '@/components/diff/DiffFileHeader';
import { useDiffDocument } from '@/components/diff/useDiffDocument';
import { countPatchStats } from '@/diff/lineCounts';
import { ShownWhole } from '../card/ShownWhole';
import { InputWhileAsking, ToolSectionView } from '../card/ToolSectionView';
import type { ToolViewProps } from '../card/toolViewProps';
import { oneLine } from '../words/oneLine';
import { readUnifiedDiff } from './editSources';
import { FileCard } from './FileCard';
import { ToolDiffView } from './ToolDiffView';

const HeadedDiff = memo(({ patch, path }: { patch: string; path?: string }) => {
    const isWhole = use(ShownWhole);
    // If there are several files, the diff itself names each of them.
    const hasOneFile = useDiffDocument({ kind: 'patch', patch }).files.length <= 1;
    // The counts cover the whole patch, so they fit a header only if there is one file: with two
    // files that add 2 and 3 lines, a single path would be credited with 5.
    return (
        <>
            {path && hasOneFile ? (
                <DiffFileHeader
                    wrap={isWhole}
                    file={{ path: oneLine(path), kind: 'modified', ...countPatchStats(patch) }}
                />
            ) : null}
            <ToolDiffView patch={patch} />
        </>
    );
});

export function CodexDiffView({ tool }: ToolViewProps) {
    const diff = readUnifiedDiff(tool.input);
    // There is no diff if `unified_diff` is not a string; a missing path alone does not lead here.
    if (!diff) return <InputWhileAsking tool={tool} />;
    return (
        <ToolSectionView fullWidth>
            <HeadedDiff {...diff} />
        </ToolSectionView>
    );
}

export function CodexDiffViewFull({ tool }: ToolViewProps) {
    const diff = readUnifiedDiff(tool.input);
    if (!diff) return <InputWhileAsking tool={tool} />;
    return (
        <FileCard>
            <HeadedDiff {...diff} />
        </FileCard>
    );
}
