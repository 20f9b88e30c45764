import { folderKey } from '@/utils/paths/windowsPath';
import type { Metadata } from '@/wire/metadata';
import type { Session } from '../../records';

/** A folder or project in which a new session can start. */
export interface SessionPlace {
    /** The folder, or a key made of the project's id where no folder is known. */
    key: string;
    name: string;
    path: string | null;
    projectId?: string;
}

/** A working folder of a project beside its main one. */
export interface SessionWorkspace {
    id: string;
    key: string;
    name: string;
    path: string;
    projectId: string;
}

const PROJECT_KEY_PREFIX = 'project:';

export function projectPlaceKey(projectId: string): string {
    return PROJECT_KEY_PREFIX + projectId;
}

export function readProjectPlaceKey(key: string): string | null {
    return key.startsWith(PROJECT_KEY_PREFIX) ? key.slice(PROJECT_KEY_PREFIX.length) || null : null;
}

interface PlacedSession {
    path: string;
    project: Metadata['project'] | null;
    workspace: Metadata['workspace'] | null;
}

/**
 * The sessions that show which folders the computer has. A session without a machine may be on any computer, so it
 * counts.
 */
function* sessionsOf(machineIds: readonly string[], sessions: readonly Session[]): Generator<PlacedSession> {
    for (const { metadata } of sessions) {
        const path = metadata?.path.trim();
        if (!metadata || !path || metadata.bot || metadata.lifecycleState === 'archived') continue;
        if (metadata.machineId && !machineIds.includes(metadata.machineId)) continue;
        yield { path, project: metadata.project?.id ? metadata.project : null, workspace: metadata.workspace ?? null };
    }
}

export function collectSessionPlaces({
    machineIds,
    selectedPath,
    sessions,
}: {
    machineIds: readonly string[];
    selectedPath: string | null;
    sessions: readonly Session[];
}): SessionPlace[] {
    const places = new Map<string, SessionPlace>();
    const record = (path: string, project?: PlacedSession['project']) => {
        const folder = folderKey(path);
        const held = places.get(folder);
        if (held && (held.projectId || !project)) return;
        places.set(folder, {
            key: path,
            name: project?.name ?? path,
            path,
            ...(project && { projectId: project.id }),
        });
    };
    const selected = selectedPath?.trim();
    if (selected) record(selected);

    const withFolder = new Set<string>();
    const withWorkspaces = new Map<string, string>();
    for (const { path, project, workspace } of sessionsOf(machineIds, sessions)) {
        if (!workspace) {
            record(path, project);
            if (project) withFolder.add(project.id);
        } else if (project) withWorkspaces.set(project.id, project.name ?? project.id);
    }

    const folderless = [...withWorkspaces].filter(([projectId]) => !withFolder.has(projectId));
    return [
        ...places.values(),
        ...folderless.map(([projectId, name]) => ({ key: projectPlaceKey(projectId), name, path: null, projectId })),
    ];
}

/**
 * Completes a choice of either a folder or a project: a folder may belong to a project, and a project's folder may be
 * known. The path has to be absolute.
 */
export function completeChosenPlace(
    places: readonly SessionPlace[],
    chosen: { folder: string | null; projectId: string | null },
): { folder: string | null; projectId: string | null } {
    const { folder, projectId } = chosen;
    const isChosen = ({ path }: SessionPlace) =>
        path !== null && folder !== null && folderKey(path) === folderKey(folder);
    const place = places.find((place) => (projectId ? place.projectId === projectId : isChosen(place)));
    return { folder: folder ?? place?.path ?? null, projectId: projectId || (place?.projectId ?? null) };
}

export function collectSessionWorkspaces({
    machineIds,
    projectId: givenId,
    sessions,
}: {
    machineIds: readonly string[];
    projectId: string | null;
    sessions: readonly Session[];
}): SessionWorkspace[] {
    const projectId = givenId?.trim();
    if (!projectId) return [];
    const workspaces = new Map<string, SessionWorkspace>();
    for (const { path, project, workspace } of sessionsOf(machineIds, sessions)) {
        if (!workspace || project?.id !== projectId || workspaces.has(workspace.id)) continue;
        workspaces.set(workspace.id, {
            id: workspace.id,
            key: path,
            name: workspace.name ?? workspace.id,
            path,
            projectId,
        });
    }
    return [...workspaces.values()];
}
