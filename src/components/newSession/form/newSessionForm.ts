/*
 * Derives one plain view of a new session from the draft, the computers, the sessions and the
 * projects. `describeForm` settles the computer first, then the harness on it, then the machine
 * for that harness, and the modes, worktree support and folder rows follow from these. Nothing is
 * written back here: a fallback such as the first computer is only reported, and `settleDraft`
 * puts it into the draft.
 */
import { HARNESS_ORDER, type StartableHarness } from '@/constants/harnesses';
import type { AgentDefaultOverrides } from '@/sync/agents/agentDefaults';
import { getSupportsWorktree } from '@/sync/agents/modeOptions';
import {
    findMachineChoice,
    homeDirOf,
    type MachineChoice,
    machineChoiceAgentAvailable,
    resolveAgentMachine,
    resolveChoiceAgent,
    resolveWorktreeCreationMachine,
} from '@/sync/machines/machineChoices';
import type { NewSessionDraft } from '@/sync/newSession/newSessionDraft';
import {
    collectSessionPlaces,
    collectSessionWorkspaces,
    completeChosenPlace,
    projectPlaceKey,
    type SessionPlace,
} from '@/sync/newSession/places/sessionPlaces';
import { getKezMachineSessionCreation } from '@/sync/newSession/start/kezSpawn';
import { offerStartModes } from '@/sync/newSession/start/startModes';
import type { Project, Session } from '@/sync/records';
import { getSessionActivityAt } from '@/sync/sessions/lastSeen';
import { isMachineOnline } from '@/sync/sessions/sessionState';
import { normalizePathForComparison, trimPathInput } from '@/utils/paths/comparePaths';
import { formatPathRelativeToHome } from '@/utils/paths/homePath';
import { ownEntry } from '@/utils/values/ownEntry';
import type { NewSessionPickerItem } from '../pickers/pickerItems';

/**
 * The `Record` type makes the compiler reject a startable harness that has no label here.
 */
const LABELS: Record<StartableHarness, string> = {
    claude: 'claude code',
    codex: 'codex',
    agy: 'antigravity',
    kez: 'jorvi',
};
/**
 * Keeps the order of `HARNESS_ORDER`, whose first entry is also the one shown when the resolved
 * harness has no entry.
 */
const CHOICES = HARNESS_ORDER.map((key) => ({ key, label: LABELS[key] }));

/** What the form shows of the draft. The prompt is left out, so that typing draws only the field again. */
export function pickChoices(draft: NewSessionDraft) {
    // The result is a new object on each call and is compared shallowly, field by field. It must
    // stay flat: an object built inside it would count as changed each time.
    const { selectedMachineId, selectedPath, selectedProjectId, sessionType, worktreeKey } = draft;
    const { agentType, permissionMode, modelMode, effortLevel } = draft;
    const place = { selectedMachineId, selectedPath, selectedProjectId, sessionType, worktreeKey };
    return { ...place, agentType, permissionMode, modelMode, effortLevel };
}

interface FormSources {
    draft: ReturnType<typeof pickChoices>;
    computers: readonly MachineChoice[];
    sessions: readonly Session[];
    projects: Record<string, Project>;
    agentDefaults: AgentDefaultOverrides;
}

export type NewSessionForm = ReturnType<typeof describeForm>;

/** What the screen shows, and so what a start will use. */
export function describeForm(sources: FormSources) {
    const { draft, computers, agentDefaults } = sources;
    const computer = findMachineChoice(computers, draft.selectedMachineId);
    const harness = resolveChoiceAgent(computer, draft.agentType);
    const machine = resolveAgentMachine(computer, harness);
    const isKez = harness === 'kez';
    // Stays null for the other harnesses. For kez, missing details about the machine count as no
    // support for worktrees, because only an explicit `true` passes below.
    const kez = isKez ? getKezMachineSessionCreation(machine?.metadata) : null;
    const supportsWorktrees = isKez ? kez?.supportsWorktrees === true : getSupportsWorktree(harness);
    const place = describePlace(sources, computer);
    // The computer's `jorviMachine` goes before the machine of the harness, so the listing of
    // worktrees need not run on the machine that starts the agent.
    const gitMachine = computer?.jorviMachine ?? machine;
    // `isOffline` and `isReachable` are not opposites: without a machine both are false, so the
    // form can neither start nor call the computer offline.
    return {
        draft,
        computers,
        computer,
        harness,
        shownHarness: CHOICES.find(({ key }) => key === harness) ?? CHOICES[0]!,
        harnesses: CHOICES.filter(({ key }) => machineChoiceAgentAvailable(computer, key)),
        modes: offerStartModes(draft, harness, computer?.jorviMachine ?? null, kez, agentDefaults),
        isOffline: machine !== null && !isMachineOnline(machine),
        isReachable: machine !== null && isMachineOnline(machine),
        ...place,
        firstComputerId: computer ? null : firstComputer(sources)?.id,
        /** Whether the agent can start in a worktree that has still to be made. */
        allowsNewWorktree: supportsWorktrees || place.usesProject,
        canMakeWorktree: isKez
            ? place.usesProject && kez !== null
            : resolveWorktreeCreationMachine(computer, harness, supportsWorktrees) !== null,
        /** The machine that is asked for the folder's worktrees. */
        gitMachineId: gitMachine && isMachineOnline(gitMachine) ? gitMachine.id : null,
    };
}

/**
 * The computer to use when nobody has chosen one: the computer of the newest session, but any online one before those
 * that are offline.
 */
function firstComputer({ computers, sessions }: FormSources): MachineChoice | undefined {
    // A choice can stand for several machine ids, so the newest activity on any of them counts. A
    // computer without sessions gets 0 and ranks behind the used ones that share its online state.
    const usedAt = ({ machineIds }: MachineChoice) =>
        sessions.reduce(
            (latest, session) =>
                machineIds.includes(session.metadata?.machineId ?? '')
                    ? Math.max(latest, getSessionActivityAt(session))
                    : latest,
            0,
        );
    // The activity is worked out once per computer, not in each comparison. `map` also makes a new
    // array, so the sort leaves the caller's list in its order.
    const ranked = computers.map((computer) => ({ computer, usedAt: usedAt(computer) }));
    // With an online computer used at 500 and an offline one used at 900, the first difference is
    // not 0 and puts the online one first. If both are online it is 0, and the later use decides.
    ranked.sort((a, b) => Number(b.computer.online) - Number(a.computer.online) || b.usedAt - a.usedAt);
    return ranked[0]?.computer;
}

function describePlace({ draft, sessions, projects }: FormSources, computer: MachineChoice | null) {
    const { selectedPath, selectedProjectId } = draft;
    const machineIds = computer?.machineIds ?? [];
    const homeDir = homeDirOf(computer);
    const path = normalizePathForComparison(selectedPath, homeDir);
    const places = collectSessionPlaces({ machineIds, selectedPath: path, sessions });
    // `folder` and `projectId` are the completed pair and may say more than the draft does.
    // `usesProject` and the workspaces follow this `projectId`, not the selected one.
    const { folder, projectId } = completeChosenPlace(places, { folder: path, projectId: selectedProjectId });

    // Row n belongs to place n, which the lookup below relies on. Filtering or sorting only one of
    // the two lists would mark the wrong row.
    const pathRows = places.map((place) => pathRow(place, homeDir));
    // If no place has the project, `findIndex` gives -1, the row is undefined and the next step
    // makes one.
    let projectRow = selectedProjectId
        ? pathRows[places.findIndex((place) => place.projectId === selectedProjectId)]
        : undefined;
    // A chosen project without a place still needs a row that can be marked. An unknown or empty
    // name becomes "Project".
    if (selectedProjectId && !projectRow) {
        const label = ownEntry(projects, selectedProjectId)?.name || 'Project';
        projectRow = { key: projectPlaceKey(selectedProjectId), label, projectId: selectedProjectId };
        pathRows.push(projectRow);
    }
    // The label is the project's name if one is chosen, otherwise the folder relative to home, and
    // "~" if that is empty.
    return {
        homeDir,
        pathRows,
        selectedProjectKey: projectRow?.key ?? null,
        folderLabel: projectRow?.label ?? (formatPathRelativeToHome(trimPathInput(selectedPath), homeDir) || '~'),
        /** Null for a project that is known by its name alone. */
        folder,
        usesProject: projectId !== null,
        workspaces: collectSessionWorkspaces({ machineIds, projectId, sessions }),
    };
}

/**
 * Only a row without a path carries `projectId`, so picking it chooses the project. A project with
 * a path shows its name but is picked by its key, like a plain folder.
 */
function pathRow({ key, name, path, projectId }: SessionPlace, homeDir: string | undefined): NewSessionPickerItem {
    if (path === null) return { key, label: name, projectId };
    return projectId ? { key, label: name } : { key, label: formatPathRelativeToHome(path, homeDir), isPath: true };
}
