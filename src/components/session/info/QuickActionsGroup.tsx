/*
 * Builds the group of actions on a session's details page. The outer component calls the hooks
 * that carry out the actions and hands their results to a memoised block of rows, with the archive
 * and delete rows below it. While the session is being archived or deleted, the block keeps its
 * last output, and the two rows below go on rendering to show their progress.
 */
import { router } from 'expo-router';
import { memo } from 'react';
import { View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { Icon } from '@/components/kit/Icon';
import { ItemGroup } from '@/components/kit/list/ItemGroup';
import { useSessionQuickActions } from '@/components/sessionActions/useSessionQuickActions';
import { navigateToSession } from '@/hooks/navigation/useNavigateToSession';
import type { Session } from '@/sync/records';
import { useSessionGitStatus, useSessionGitStatusFiles } from '@/sync/storage/hooks/workingCopyHooks';
import { t } from '@/text/t';
import { breaksAddress } from '@/utils/addresses/breaksAddress';
import { getSessionRoute } from '@/utils/addresses/notificationRouting';
import { GitLineChanges } from '../GitLineChanges';
import { resolveSessionGitPresentation, type SessionGitPresentation } from '../header/sessionGitPresentation';
import { InfoRow } from './InfoRow';
import { useSessionEnding } from './useSessionEnding';

export function QuickActionsGroup({ session }: { session: Session }) {
    const { id, metadata } = session;
    // This hook has to come before the next one, which takes the way out of an archived session
    // from it. Deletion is handled wholly by this hook, so its progress is a separate flag from
    // that of archiving.
    const { leaveArchived, isDeleting, remove } = useSessionEnding(session);
    const actions = useSessionQuickActions(session, { onAfterArchive: leaveArchived });
    // Unlike the session's header, this also passes the list of files. It gives the number of
    // changed files where no Kez summary does, and the line counts where the folder's status has
    // not been fetched.
    const git = resolveSessionGitPresentation(metadata, useSessionGitStatus(id), useSessionGitStatusFiles(id));
    // Either ending, archiving or deleting, holds the rows above still. The two rows that start
    // them stay outside that block, or their loading marks would be held back too. A bot's session
    // has no row for deletion.
    return (
        <ItemGroup title={t('sessionInfo.quickActions')}>
            <RowsAbove
                session={session}
                actions={actions}
                git={git}
                standStill={actions.archivingSession || isDeleting}
            />
            <InfoRow
                title={t('sessionInfo.archiveSession')}
                subtitle={t('sessionInfo.archiveSessionSubtitle')}
                icon="archive-outline"
                color="red"
                loading={actions.archivingSession}
                onPress={actions.archiveSession}
            />
            {metadata?.bot ? null : (
                <InfoRow
                    title={t('sessionInfo.deleteSession')}
                    subtitle={t('sessionInfo.deleteSessionSubtitle')}
                    icon="trash-outline"
                    color="red"
                    loading={isDeleting}
                    onPress={remove}
                />
            )}
        </ItemGroup>
    );
}

interface RowsAboveProps {
    session: Session;
    actions: ReturnType<typeof useSessionQuickActions>;
    git: SessionGitPresentation;
    /**
     * Read from the incoming props only, so the very render that turns it true is already skipped,
     * and the rows keep the texts and press handlers of the render before. The first render with
     * false brings them up to date. While it is false the memo skips nothing: the rows render
     * whenever the group does.
     */
    standStill: boolean;
}

/**
 * The rows above those that end the session. While it is being ended they stay as they are: a row that came or went, as
 * "Resume Session" does once the agent has stopped, would move the others under the finger.
 */
const RowsAbove = memo(
    ({ session: { id, metadata }, actions, git }: RowsAboveProps) => {
        // Both identifiers may be missing, as may the metadata itself; then their rows are left
        // out. They become part of a route, so each must also pass the check for characters or
        // forms that would break an address.
        const { machineId, parentSessionId } = metadata ?? {};
        // The number of files is compared with null, since 0 is a known number and still gets its
        // subtitle. Forking and duplicating hang on the same condition, so those two rows come and
        // go together.
        return (
            <>
                <InfoRow
                    title={t('files.changes')}
                    subtitle={
                        git.changedFileCount === null
                            ? undefined
                            : t('files.changedFiles', { count: git.changedFileCount })
                    }
                    icon="git-compare-outline"
                    rightElement={git.changes ? <LineCounts changes={git.changes} /> : undefined}
                    onPress={() => router.navigate(`${getSessionRoute(id)}/changes`)}
                />
                {machineId && !breaksAddress(machineId) ? (
                    <InfoRow
                        title={t('sessionInfo.viewMachine')}
                        subtitle={t('sessionInfo.viewMachineSubtitle')}
                        icon="server-outline"
                        onPress={() => router.navigate(`/machine/${encodeURIComponent(machineId)}`)}
                    />
                ) : null}
                {actions.canShowResume ? (
                    <InfoRow
                        title={t('sessionInfo.resumeSession')}
                        subtitle={actions.resumeSessionSubtitle}
                        icon="play-circle-outline"
                        loading={actions.resumingSession}
                        onPress={actions.resumeSession}
                    />
                ) : null}
                {actions.canFork ? (
                    <InfoRow
                        title={t('session.forkAction')}
                        subtitle={t('session.forkSubtitle')}
                        icon="git-branch-outline"
                        loading={actions.forking}
                        onPress={actions.forkSession}
                    />
                ) : null}
                {actions.canFork ? (
                    <InfoRow
                        title={t('session.duplicateAction')}
                        subtitle={t('session.duplicateSubtitle')}
                        icon="time-outline"
                        onPress={actions.openDuplicateSheet}
                    />
                ) : null}
                {parentSessionId && !breaksAddress(parentSessionId) ? (
                    <InfoRow
                        title={t('session.forkedFromLabel')}
                        subtitle={t('session.forkedFromSubtitle')}
                        icon="return-up-back-outline"
                        onPress={() => navigateToSession(router, parentSessionId)}
                    />
                ) : null}
            </>
        );
    },
    (_, { standStill }) => standStill,
);

/**
 * Draws a chevron of its own beside the counts, as both share the one element at the right of the
 * row. The row uses this only if there are changes to show.
 */
function LineCounts({ changes }: Pick<SessionGitPresentation, 'changes'>) {
    return (
        <View style={styles.counts}>
            <GitLineChanges changes={changes} />
            <Icon name="chevron-forward" size={24} style={styles.chevron} />
        </View>
    );
}

const styles = StyleSheet.create((theme) => ({
    counts: { flexDirection: 'row', alignItems: 'center', gap: 8 },
    chevron: { color: theme.colors.groupped.chevron },
}));
