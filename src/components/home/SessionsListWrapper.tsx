/*
 * Chooses what fills the home: a spinner, the checklist for offline computers, an empty screen, or
 * the sessions in one of three layouts. The choice runs through a chain of early returns whose
 * order counts, from missing data through the empty states to the layout setting. The insets
 * travel along, so that each outcome stays clear of the bars.
 */
import { View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { Spinner } from '@/components/kit/Spinner';
import { LIST_LATE_MS, useHasElapsed } from '@/components/kit/useHasElapsed';
import { EmptyMainScreen } from '@/components/onboarding/EmptyMainScreen';
import { resolveHomeEmptyState } from '@/components/onboarding/firstRunOnboarding';
import { LinkComputerChecklist } from '@/components/onboarding/linkComputer/LinkComputerChecklist';
import { PageBody } from '@/components/onboarding/pageText';
import { useMachineChoices } from '@/hooks/machine/useMachineChoices';
import { useHasArchivedSessions, useVisibleSessionListViewData } from '@/hooks/session/useVisibleSessionListViewData';
import { useSetting, useSettingMutable } from '@/sync/storage/hooks/accountHooks';
import { useStorage } from '@/sync/storage/hooks/useStorage';
import { t } from '@/text/t';
import { MachineSessionsHome } from './byComputer/MachineSessionsHome';
import { collectMachineHomeSessions } from './byComputer/machineSessionGroups';
import { ProjectHomeList } from './byProject/ProjectHomeList';
import { SessionsList } from './flat/SessionsList';
import type { HomeListInsets } from './HomeList';
import { ArchiveToggle } from './rows/ArchiveToggle';
import { useSessionScreenLoaded } from './useSessionScreenLoaded';

/** The sessions in the layout that the account has chosen, or the way to the first session. */
export function SessionsListWrapper(insets: HomeListInsets) {
    // Null means that no list has arrived yet, while an empty array is a real answer and goes on
    // to the empty states.
    const items = useVisibleSessionListViewData();
    const hasArchivedSessions = useHasArchivedSessions();
    const computers = useMachineChoices();
    const grouping = useSetting('sessionListGrouping');
    const [, setArchiveHidden] = useSettingMutable('hideInactiveSessions');
    const machinesLoaded = useStorage((state) => state.machinesLoaded);
    // This hook and those above it have to stay before the first return, so that they run at each
    // render. It is told false while the spinner waits for the list.
    useSessionScreenLoaded(items !== null);
    if (!items) return <ListSpinner {...insets} />;

    const showArchived = () => setArchiveHidden(false);
    const homeState = resolveHomeEmptyState({
        visibleSessionCount: items.length,
        hasArchivedSessions,
        machineCount: computers.length,
        onlineMachineCount: computers.filter(({ online }) => online).length,
    });
    // The state is worked out from the number of computers, which may be incomplete until they are
    // loaded. Waiting here avoids a short glimpse of the way to link one.
    if (homeState === 'link' && !machinesLoaded) return <ListSpinner {...insets} />;
    // The same defaults as in the list component. They serve only the screens without a list, as
    // the layouts receive the insets just as they came.
    const { topContentInset = 0, bottomContentInset = 128 } = insets;
    const clearOfBars = [styles.page, { paddingTop: topContentInset, paddingBottom: bottomContentInset }];
    if (homeState === 'offline') {
        return (
            <View style={clearOfBars}>
                <LinkComputerChecklist
                    variant="offline"
                    onShowArchived={hasArchivedSessions ? showArchived : undefined}
                />
            </View>
        );
    }
    // This stands before the general empty check on purpose of order: with this grouping, a state
    // other than offline or link shows the computers even when it is not 'list'.
    if (grouping === 'machine' && homeState !== 'link') {
        return (
            <MachineSessionsHome
                {...insets}
                sessions={collectMachineHomeSessions(items)}
                footer={hasArchivedSessions ? <ArchiveToggle hasLines={false} /> : null}
            />
        );
    }
    if (homeState !== 'list') {
        return (
            <View style={clearOfBars}>
                <EmptyMainScreen hasArchivedSessions={hasArchivedSessions} onShowArchived={showArchived} />
            </View>
        );
    }
    // Only the state 'list' gets this far, and the grouping by machine has already returned, so
    // whatever is not 'project' gets the flat list.
    return grouping === 'project' ? <ProjectHomeList {...insets} /> : <SessionsList {...insets} />;
}

/**
 * Shown until the first list has arrived. The app asks for the list again and again, so only the time that has passed
 * tells of a failure.
 */
export function ListSpinner({ topContentInset = 0 }: HomeListInsets) {
    // An unknown account is reported at once, without waiting for the delay, and its message wins
    // when both conditions hold.
    const isLate = useHasElapsed(LIST_LATE_MS);
    const isAccountUnknown = useStorage((state) => state.isAccountUnknown);
    return (
        <View style={[styles.page, styles.centered, { paddingTop: topContentInset }]}>
            <Spinner />
            {isLate || isAccountUnknown ? (
                <PageBody isCentered>
                    {t(isAccountUnknown ? 'modals.accountUnknown' : 'modals.serverUnreachable')}
                </PageBody>
            ) : null}
        </View>
    );
}

const styles = StyleSheet.create({
    page: { flex: 1 },
    centered: { alignItems: 'center', justifyContent: 'center', gap: 16, paddingHorizontal: 32 },
});
