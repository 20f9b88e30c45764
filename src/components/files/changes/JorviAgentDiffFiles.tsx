import { useMemo } from 'react';
import { kezEmptyText, kezItem, kezNotices } from '@/sync/files/changes/kezItems';
import type { JorviAgentGitState } from '@/wire/kezGit';
import { DiffFilesList } from './DiffFilesList';
import { NoticeLine } from './notices';
import { useExpandedPaths } from './useExpandedPaths';
import { useJorviAgentGitFiles } from './useJorviAgentGitFiles';

interface Props {
    sessionId: string;
    state: JorviAgentGitState;
    base: string;
    scrollToFile?: string;
}

/** The files of one comparison. A file's content is not read until the file is opened. */
export function JorviAgentDiffFiles({ sessionId, state, base, scrollToFile }: Props) {
    // The list identifies its rows by their paths, so no path may occur twice.
    const files = useMemo(() => [...new Map(state.files.map((file) => [file.path, file])).values()], [state]);
    const { results, requestContent, setOpen } = useJorviAgentGitFiles(sessionId, base, files);
    const [expanded, expand] = useExpandedPaths();
    const items = useMemo(
        () => files.map((file) => kezItem(file, results.get(file.path), expanded.has(file.path))),
        [files, results, expanded],
    );
    return (
        <DiffFilesList
            items={items}
            scrollToPath={scrollToFile}
            defaultCollapsed
            header={kezNotices(state).map((notice) => <NoticeLine key={notice} text={notice} />)}
            emptyText={kezEmptyText(state)}
            onExpandContext={expand}
            onRequestContent={requestContent}
            onToggle={setOpen}
        />
    );
}
