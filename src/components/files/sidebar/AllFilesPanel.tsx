/*
 * Lists the files of a session's project as a searchable tree. useFollowWorkingCopy is given the
 * loader and the function that stores its answer, and the panel reads the stored list back through
 * a hook. The list becomes a tree, the query filters it, and the body is chosen from what is
 * known, loading or silent.
 */
import { useMemo, useState } from 'react';
import { PageNotice } from '@/components/kit/PageNotice';
import { buildTree, filterTree } from '@/sync/files/fileTree';
import { getProjectFiles } from '@/sync/files/projectFiles';
import type { ProjectFiles } from '@/sync/records';
import { useIsLineDown } from '@/sync/storage/hooks/accountHooks';
import { useSessionProjectFiles } from '@/sync/storage/hooks/workingCopyHooks';
import { storage } from '@/sync/storage/storage';
import { t } from '@/text/t';
import { FileSearchField } from '../FileSearchField';
import { NothingCame } from '../NothingCame';
import { useSilence } from '../useSilence';
import { FileTree } from './FileTree';
import { useCollapsed } from './useCollapsed';
import { useFollowWorkingCopy } from './useFollowWorkingCopy';

interface AllFilesPanelProps {
    sessionId: string;
    selectedPath: string | null;
    onFilePress: (path: string) => void;
}

/** Undefined means that the computer did not answer. Then the last list stays. */
const store = (pathKey: string, files: ProjectFiles | null | undefined) => {
    // Null is an answer and is stored in place of the last list; undefined is skipped.
    if (files !== undefined) storage.getState().applyProjectFiles(pathKey, files);
};

export function AllFilesPanel({ sessionId, selectedPath, onFilePress }: AllFilesPanelProps) {
    const silence = useSilence(sessionId);
    const isLoading = useFollowWorkingCopy(sessionId, getProjectFiles, store);
    const isLineDown = useIsLineDown();
    const known = useSessionProjectFiles(sessionId);
    const [query, setQuery] = useState('');
    const collapsed = useCollapsed();
    // Rebuilt when the stored list changes, not on each typed letter; the filter below works on
    // this same tree.
    const tree = useMemo(() => buildTree(known?.files ?? []), [known]);
    // A query of blanks counts as no query and leaves the full tree.
    const nodes = query.trim() ? filterTree(tree, query) : tree;

    let body = <PageNotice icon="document-outline" text={t(query ? 'files.noFilesFound' : 'files.noFilesInProject')} />;
    // The order matters. The first two cases need an empty tree, so files that are already known
    // stay visible during a reload or a silence. With the line down no spinner shows, as the wait
    // might not end. If a query matches nothing, the tree has files but nodes is empty, and the
    // notice from above remains.
    if (isLoading && !isLineDown && tree.length === 0) body = <PageNotice isBusy />;
    else if ((silence || known === undefined) && tree.length === 0) body = <NothingCame sessionId={sessionId} />;
    else if (nodes.length > 0) {
        body = (
            <FileTree
                nodes={nodes}
                collapsed={collapsed}
                selectedPath={selectedPath}
                onFilePress={({ fullPath }) => onFilePress(fullPath)}
            />
        );
    }
    return (
        <>
            <FileSearchField onChange={setQuery} />
            {body}
        </>
    );
}
