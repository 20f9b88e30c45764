import { useEffect, useMemo, useState } from 'react';
import { StyleSheet, View } from 'react-native';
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
    const [list, setList] = useState<{ items: DiffListItem[]; hasArrived: boolean }>();
    const [diffs] = useState(
        () => new WorkingCopyDiffs(sessionId, (items, hasArrived) => setList({ items, hasArrived })),
    );
    useEffect(() => {
        if (scrollToFile) diffs.setInSight([scrollToFile]);
    }, [diffs, scrollToFile]);
    useEffect(() => {
        diffs.startPass(files, expanded);
        return () => diffs.stop();
    }, [diffs, files, expanded]);

    if (files.length === 0) return <ChangesMessage message={t('files.noChanges')} />;
    // Until the first file has arrived the list is laid out unseen, under the spinner.
    const isShown = list?.hasArrived ?? false;
    return (
        <View style={styles.fill}>
            <View
                aria-hidden={!isShown}
                {...{ inert: !isShown }}
                collapsable={false}
                style={[styles.fill, !isShown && styles.unseen]}
            >
                {list && (
                    <DiffFilesList
                        items={list.items}
                        scrollToPath={scrollToFile}
                        defaultCollapsed
                        emptyText={t('files.noChanges')}
                        onExpandContext={expand}
                        onRequestContent={diffs.hurry}
                        onPathsInSight={diffs.setInSight}
                    />
                )}
            </View>
            {!isShown && (
                <View style={StyleSheet.absoluteFill}>
                    <ChangesSpinner />
                </View>
            )}
        </View>
    );
}

const styles = StyleSheet.create({
    fill: { flex: 1 },
    unseen: { opacity: 0, pointerEvents: 'none' },
});
