/*
 * Builds the rows of the home from the session list, the machines and the settings, and draws each
 * by its type. The expanded projects live in the local settings and not in this component: a press
 * on a worktree toggle writes them to the store, the hook delivers the new value, and the rows are
 * built again. The drawing function is made once and reaches the store and the list only when a
 * press happens, so it never works with values from an old render.
 */
import type { FlashListRef } from '@shopify/flash-list';
import { useRef, useState } from 'react';
import { LayoutAnimation } from 'react-native';
import { useNamedMachines } from '@/hooks/machine/useNamedMachines';
import { useHasArchivedSessions, useVisibleSessionListViewData } from '@/hooks/session/useVisibleSessionListViewData';
import { hapticsLight } from '@/platform/input/haptics';
import { useLocalSetting, useSetting } from '@/sync/storage/hooks/accountHooks';
import { storage } from '@/sync/storage/storage';
import { t } from '@/text/t';
import { HomeList, type HomeListInsets } from '../HomeList';
import { ArchiveToggle } from '../rows/ArchiveToggle';
import { MachineRule, SectionLabel } from '../rows/headings';
import { HomeSessionRow } from './HomeSessionRow';
import { ProjectRow } from './ProjectRow';
import { buildProjectHomeRows, type ProjectHomeRow, projectHomeRowKey } from './projectHomeRows';
import { WorktreeRow, WorktreeToggleRow } from './WorktreeRows';

const UNFOLD_MS = 220;

/**
 * `configureNext` applies to the next layout change only, so this has to run right before the
 * state changes. Rows that appear or vanish fade, and those that stay slide to their new place.
 */
function unfoldSmoothly(): void {
    const { easeInEaseOut } = LayoutAnimation.Types;
    const fade = { type: easeInEaseOut, property: LayoutAnimation.Properties.opacity };
    LayoutAnimation.configureNext({ duration: UNFOLD_MS, create: fade, update: { type: easeInEaseOut }, delete: fade });
}

/** The home by project. Below each project are its worktrees, of which three are shown until a press shows all. */
export function ProjectHomeList(insets: HomeListInsets) {
    // While there is no data yet, the rows are built from an empty list.
    const data = useVisibleSessionListViewData() ?? [];
    const machines = useNamedMachines();
    const expanded = useLocalSetting('expandedProjects');
    const hasArchivedSessions = useHasArchivedSessions();
    const archiveHidden = useSetting('hideInactiveSessions');
    const list = useRef<FlashListRef<ProjectHomeRow>>(null);

    // The state is used for its initializer, which runs once and gives the list one `renderRow`
    // for the lifetime of the component. Nothing inside may therefore read props or hook values,
    // which would stay those of the first render.
    const [renderRow] = useState(() => {
        const toggleProject = (projectId: string) => {
            hapticsLight();
            // The next frame still belongs to the touch feedback. Two quick taps cancel each other out, since each
            // reads the state that is current by then.
            requestAnimationFrame(() => {
                const { localSettings, applyLocalSettings } = storage.getState();
                const { expandedProjects } = localSettings;
                // FlashList needs this before a layout animation, because the views it recycles
                // would otherwise animate from the place of another row. The order is fixed:
                // prepare, configure the animation, then change the state.
                list.current?.prepareForLayoutAnimationRender();
                unfoldSmoothly();
                // The other projects are copied along, since the whole map is replaced. A project
                // that was never toggled has no entry: its undefined turns into true on the first
                // press and false on the second.
                applyLocalSettings({
                    expandedProjects: { ...expandedProjects, [projectId]: !expandedProjects[projectId] },
                });
            });
        };
        return ({ item }: { item: ProjectHomeRow }) => drawRow(item, toggleProject);
    });

    return (
        <HomeList
            {...insets}
            ref={list}
            rows={buildProjectHomeRows({
                data,
                machines,
                unknownMachineText: t('status.unknown'),
                expanded,
                labels: { bots: t('sidebar.bots'), projects: t('sidebar.projects') },
                hasArchivedSessions,
                archiveHidden,
            })}
            renderRow={renderRow}
            keyOf={projectHomeRowKey}
            typeOf={({ type }) => type}
        />
    );
}

/**
 * There is no default case, so a new row type needs its own case here, or nothing is returned for
 * it. Bots and archived sessions share a component and differ only in the `archived` flag.
 */
function drawRow(row: ProjectHomeRow, toggleProject: (projectId: string) => void) {
    switch (row.type) {
        case 'machine':
            return <MachineRule name={row.machineName} />;
        case 'section':
            return <SectionLabel title={row.label} />;
        case 'bot':
            return <HomeSessionRow session={row.session} archived={false} />;
        case 'archived':
            return <HomeSessionRow session={row.session} archived />;
        case 'project':
            return <ProjectRow project={row.project} />;
        case 'worktree':
            return <WorktreeRow worktree={row.worktree} last={row.last} />;
        case 'worktreeToggle':
            return <WorktreeToggleRow toggle={row.toggle} onToggle={toggleProject} />;
        case 'archiveToggle':
            return <ArchiveToggle />;
        case 'archiveHeader':
            return <SectionLabel title={row.title} />;
    }
}
