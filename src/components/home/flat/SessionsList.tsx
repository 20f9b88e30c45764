/*
 * Turns the visible sessions, the computers and the settings into one array of typed items and
 * shows them in a single `HomeList`. One of two builders makes the items, by project or by
 * activity, and `renderRow` picks the component for each type. Selection, dividers and the ends of
 * cards are already settled in the items, so a row need not know its neighbours. The open session
 * is read from the route and passed into the builders.
 */
import { usePathname } from 'expo-router';
import { type ReactNode, useEffect } from 'react';
import { View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { useIsTablet } from '@/components/kit/dimensions/useLayoutDimensions';
import { useMachineChoices } from '@/hooks/machine/useMachineChoices';
import { useNamedMachines } from '@/hooks/machine/useNamedMachines';
import { useHasArchivedSessions, useVisibleSessionListViewData } from '@/hooks/session/useVisibleSessionListViewData';
import { useSetting } from '@/sync/storage/hooks/accountHooks';
import { t } from '@/text/t';
import { getSessionIdFromRoute } from '@/utils/addresses/notificationRouting';
import { HomeList, type HomeListInsets } from '../HomeList';
import { requestReview } from '../requestReview';
import { ArchiveToggle } from '../rows/ArchiveToggle';
import { MachineRule, SectionLabel } from '../rows/headings';
import { flatListBackgroundColor } from '../rows/sessionPresentation';
import { CompactSessionRow } from './CompactSessionRow';
import { FlatSessionRow } from './FlatSessionRow';
import { SessionCardRow } from './SessionCardRow';
import {
    buildFlatListItems,
    buildProjectListItems,
    type SessionsListItem,
    sessionsListItemKey,
} from './sessionsListItems';
import { WorkspaceHeading } from './WorkspaceHeading';

/** The session that is open beside the list, where there is room for both. */
function useSelectedSessionId(): string | null {
    const isTablet = useIsTablet();
    // "/session/abc" splits into an empty string, "session" and "abc", so the first part is
    // skipped. Anything after the id is ignored, and a page below a session still selects that
    // session.
    const [, screen, id] = usePathname().split('/');
    return isTablet && screen === 'session' && id ? getSessionIdFromRoute(`/session/${id}`) : null;
}

/**
 * Clips its child at the rounded corners, so a compact row needs no corners of its own.
 * `SessionCardRow` rounds itself and does not need this wrapper.
 */
function PartOfCard({ isFirst, isLast, children }: { isFirst: boolean; isLast: boolean; children: ReactNode }) {
    return <View style={[styles.card, isFirst && styles.firstOfCard, isLast && styles.lastOfCard]}>{children}</View>;
}

/**
 * Stands outside the component, so the list gets the same function in each render. It sees nothing
 * but the item: whatever should change the look of a row has to be put into the item by a builder.
 */
const renderRow = ({ item }: { item: SessionsListItem }) => {
    switch (item.type) {
        case 'flat-session':
            return (
                <FlatSessionRow
                    row={item.row}
                    computerName={item.computerName}
                    selected={item.selected}
                    showBorder={!item.last}
                    archived={item.archived}
                />
            );
        case 'compact-session':
            return (
                <PartOfCard isFirst={item.first} isLast={item.last}>
                    <CompactSessionRow
                        // The list reuses this view for other sessions. The key keeps its state from them.
                        key={item.session.id}
                        session={item.session}
                        selected={item.selected}
                        showBorder={!item.last}
                    />
                </PartOfCard>
            );
        case 'card-session':
            return (
                <SessionCardRow session={item.session} selected={item.selected} first={item.first} last={item.last} />
            );
        case 'archive-toggle':
            return <ArchiveToggle />;
        case 'header':
            return <SectionLabel title={item.title} />;
        case 'machine-header':
            return <MachineRule isCentered name={item.machineName} machineId={item.machineId} />;
        case 'workspace':
            return <WorkspaceHeading projectName={item.projectName} workspace={item.workspace} />;
    }
};

/** Every session in one list: running ones first, or in cards by project. The archive stands at its end. */
export function SessionsList(insets: HomeListInsets) {
    // May be missing. The builders then get an empty array, and the page is still drawn.
    const visible = useVisibleSessionListViewData();
    // Asked separately from the visible items, because a hidden archive has no sessions among them
    // and its toggle must still appear.
    const hasArchived = useHasArchivedSessions();
    const archiveHidden = useSetting('hideInactiveSessions');
    const isByProject = useSetting('sessionListGrouping') === 'project';
    const machines = useNamedMachines();
    const selectedId = useSelectedSessionId();

    const computers = useMachineChoices();
    // The part that both builders share. The flat list uses the computers to name the one that
    // each session runs on.
    const state = { items: visible ?? [], computers, hasArchived, archiveHidden, selectedId };
    // Only the list by project has headings for computers, so it also needs the machines and a
    // word for projects that belong to none.
    const items = isByProject
        ? buildProjectListItems({ ...state, machines, unknownMachine: t('status.unknown') })
        : buildFlatListItems(state);
    const isEmpty = !visible?.length;
    // Runs on mount and when the list changes between empty and filled. Going from three sessions
    // to four leaves `isEmpty` false and asks for nothing, while a list that empties and fills
    // again asks once more.
    useEffect(() => {
        if (!isEmpty) requestReview();
    }, [isEmpty]);

    return (
        <View style={isByProject ? styles.page : styles.flatPage}>
            <HomeList
                {...insets}
                rows={items}
                renderRow={renderRow}
                keyOf={sessionsListItemKey}
                typeOf={({ type }) => type}
            />
        </View>
    );
}

/**
 * `flatPage` and the flat rows take their colour from the same function, so the space below the
 * last row matches the rows. The cards of the other layout stand out from the grouped background.
 */
const styles = StyleSheet.create((theme) => ({
    page: { flex: 1, backgroundColor: theme.colors.groupped.background },
    flatPage: { flex: 1, backgroundColor: flatListBackgroundColor(theme) },
    card: { marginHorizontal: 16, overflow: 'hidden' },
    firstOfCard: { borderTopLeftRadius: 12, borderTopRightRadius: 12 },
    lastOfCard: { borderBottomLeftRadius: 12, borderBottomRightRadius: 12 },
}));
