import { useEffect, useMemo, useState } from 'react';
import type { DiffListItem } from '@/sync/files/changes/diffListItem';
import { WorkingCopyDiffs } from '@/sync/files/changes/WorkingCopyDiffs';
import { listChangedFiles } from '@/sync/files/changes/workingCopyItems';
import { useSessionGitStatusFiles } from '@/sync/storage/hooks/workingCopyHooks';
import { t } from '@/text/t';
import { DiffFilesList } from './DiffFilesList';
import { ChangesMessage, ChangesSpinner } from './notices';
import { useExpandedPaths } from './useExpandedPaths';

/** The diffs of the changed files that the store holds for the session's folder. It serves one session for its life. */
export function LegacyAllFilesDiffView({ sessionId, scrollToFile }: { sessionId: string; scrollToFile?: string }) {
    const status = useSessionGitStatusFiles(sessionId);
    const files = useMemo(() => listChangedFiles(status), [status]);
    const [expanded, expand] = useExpandedPaths();
    const [items, setItems] = useState<DiffListItem[] | null>(null);
    const [diffs] = useState(() => new WorkingCopyDiffs(sessionId, setItems));
    useEffect(() => {
        if (scrollToFile) diffs.setInSight([scrollToFile]);
    }, [diffs, scrollToFile]);
    useEffect(() => {
        diffs.startPass(files, expanded);
        return () => diffs.stop();
    }, [diffs, files, expanded]);

    if (files.length === 0) return <ChangesMessage message={t('files.noChanges')} />;
    if (!items) return <ChangesSpinner />;
    return (
        <DiffFilesList
            items={items}
            scrollToPath={scrollToFile}
            defaultCollapsed
            emptyText={t('files.noChanges')}
            onExpandContext={expand}
            onPathsInSight={diffs.setInSight}
        />
    );
}
