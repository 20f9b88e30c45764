/*
 * Joins two sources: the listing of changed files that git gives, and the diffs that
 * `WorkingCopyDiffs` builds from it. Each listing goes into `diffs.list`, and the items come back
 * through `setItems` to be drawn. In the other direction, the list reports opened files, files in
 * sight and requests for whole files straight to `diffs`.
 */
import { useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import type { DiffListItem } from '@/sync/files/changes/diffListItem';
import { WorkingCopyDiffs } from '@/sync/files/changes/WorkingCopyDiffs';
import { t } from '@/text/t';
import { MissingChanges } from '../MissingChanges';
import { OldChangesBar } from '../NothingCame';
import { useGitStatusFiles } from '../useGitStatusFiles';
import { DiffFilesList } from './DiffFilesList';

/**
 * The diffs of the files that git lists in the session's folder. `sessionId` must stay the same while this view is
 * mounted.
 */
export function LegacyAllFilesDiffView({ sessionId, scrollToFile }: { sessionId: string; scrollToFile?: string }) {
    const [items, setItems] = useState<DiffListItem[]>();
    const [since, setSince] = useState(0);
    // The second callback raises `since`, which goes into the hook below, so `diffs` can influence
    // the asking without knowing the hook.
    const [diffs] = useState(() => new WorkingCopyDiffs(sessionId, setItems, () => setSince((count) => count + 1)));
    const { state, ...asked } = useGitStatusFiles(sessionId, { onAnswer: diffs.renew, since });
    const changes = state.kind === 'listed' ? state.changes : null;
    // Runs again only for another `changes` object, so a render caused by new items does not list
    // the same files twice.
    useEffect(() => {
        if (changes) diffs.list(changes);
    }, [diffs, changes]);
    // Kept apart from the effect above, whose cleanup would run at each new listing and stop the
    // diffs too early.
    useEffect(() => () => diffs.stop(), [diffs]);

    if (state.kind !== 'listed') return <MissingChanges sessionId={sessionId} kind={state.kind} {...asked} />;
    return (
        <View style={styles.fill}>
            <OldChangesBar sessionId={sessionId} isOld={state.isOld} {...asked} />
            {items && (
                <DiffFilesList
                    items={items}
                    scrollToPath={scrollToFile}
                    defaultCollapsed
                    emptyText={t('files.noChanges')}
                    onExpandContext={diffs.showWhole}
                    onToggle={diffs.setOpen}
                    onPathsInSight={diffs.setInSight}
                />
            )}
        </View>
    );
}

const styles = StyleSheet.create({
    fill: { flex: 1 },
});
