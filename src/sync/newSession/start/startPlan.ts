import { t } from '@/text/t';
import { describeBotNameProblem } from '@/utils/botDraft';
import { normalizePathForComparison } from '@/utils/paths/comparePaths';
import { resolveAbsolutePath } from '@/utils/paths/homePath';
import { isSameWorktree } from '@/utils/paths/worktreePath';
import type { AgentDefaultOverrides } from '../../agents/agentDefaults';
import { getSupportsWorktree } from '../../agents/modeOptions';
import {
    collectMachineChoices,
    findMachineChoice,
    homeDirOf,
    type MachineChoice,
    resolveAgentMachine,
    resolveChoiceAgent,
    resolveWorktreeCreationMachine,
} from '../../machines/machineChoices';
import { buildSpawnRequestSignature } from '../../ops/spawnRequestId';
import type { JorviAgentTarget } from '../../ops/spawnSession';
import type { Machine, Session } from '../../records';
import { isMachineOnline } from '../../sessions/sessionState';
import { type NewSessionDraft, NO_MODES } from '../newSessionDraft';
import {
    collectSessionPlaces,
    collectSessionWorkspaces,
    completeChosenPlace,
    projectPlaceKey,
} from '../places/sessionPlaces';
import { NEW_WORKTREE, NO_WORKTREE, resolveJorviAgentSpawnTarget } from './jorviAgentSpawn';
import { getKezMachineSessionCreation, type KezSessionCreation } from './kezSpawn';
import { resolveStartModes, type StartModes } from './startModes';

/** All that is settled before a computer is asked for anything. */
export interface StartPlan {
    harness: string;
    /** Runs the harness. */
    machine: Machine;
    kez: KezSessionCreation | null;
    /** Absolute where the computer's home folder is known. */
    directory: string;
    /** `NO_WORKTREE`, `NEW_WORKTREE` or the folder of an existing worktree. */
    worktree: string;
    /** Makes the new worktree, unless Kez makes one by itself. */
    worktreeMachine: Machine | null;
    /** Where in its catalogue Kez starts, in place of a folder. */
    target: JorviAgentTarget | null;
    modes: StartModes;
    firstMessage: Pick<NewSessionDraft, 'attachments'> & { text: string };
    /** Starts with the same choices have the same signature, and so the same request id. */
    signature: string;
}

/** What the form shows when its user starts a session. The session gets exactly this, without any defaults. */
export interface ShownChoices extends StartModes {
    harness: string;
    worktree: string;
}

export interface StartGiven {
    draft: NewSessionDraft;
    shown?: ShownChoices;
    /** Replaces the target that would follow from the chosen project and workspace. */
    jorviAgentTarget?: JorviAgentTarget | null;
    machines: readonly Machine[];
    sessions: readonly Session[];
    agentDefaults: AgentDefaultOverrides;
}

function refuse(message: string): never {
    throw new Error(message);
}

function chooseComputer({ draft, shown, machines }: StartGiven): MachineChoice {
    const { selectedMachineId } = draft;
    return (
        findMachineChoice(collectMachineChoices(machines), selectedMachineId) ??
        refuse(
            selectedMachineId && !shown
                ? 'This session’s computer is not registered with this account, so nothing can start a session on it. ' +
                      'Check that Ombrix is running there and signed in to this account.'
                : 'Please select a machine',
        )
    );
}

const DAEMON_HELP = 'Run `ombrix daemon start` on your computer, then try again.';

function chooseMachine(computer: MachineChoice, harness: string): Machine {
    const isKez = harness === 'kez';
    const machine = resolveAgentMachine(computer, harness);
    if (!machine) {
        return refuse(
            isKez
                ? 'Ombrix Agent is not running on this computer'
                : `Ombrix CLI is not available on your computer. ${DAEMON_HELP}`,
        );
    }
    if (isMachineOnline(machine)) return machine;
    return refuse(isKez ? 'Machine is offline' : `Ombrix CLI is offline on your computer. ${DAEMON_HELP}`);
}

export function selectedWorktree({
    sessionType,
    worktreeKey,
}: Pick<NewSessionDraft, 'sessionType' | 'worktreeKey'>): string {
    return sessionType === 'worktree' ? (worktreeKey ?? NEW_WORKTREE) : NO_WORKTREE;
}

/** A folder that belongs to a project starts as that project. Null to start in a folder. */
function chooseTarget(
    { draft, jorviAgentTarget, sessions }: StartGiven,
    computer: MachineChoice,
    workspaceSelection: string,
    bot: { name: string } | null,
): JorviAgentTarget | null {
    if (bot) return { kind: 'bot', name: bot.name };
    if (jorviAgentTarget !== undefined) return jorviAgentTarget;
    const { machineIds } = computer;
    const selectedPath = normalizePathForComparison(draft.selectedPath, homeDirOf(computer));
    const { folder, projectId } = completeChosenPlace(collectSessionPlaces({ machineIds, selectedPath, sessions }), {
        folder: selectedPath,
        projectId: draft.selectedProjectId?.trim() || null,
    });
    const workspaces = collectSessionWorkspaces({ machineIds, projectId, sessions });
    const isExisting = workspaceSelection !== NO_WORKTREE && workspaceSelection !== NEW_WORKTREE;
    const isWorkspace = workspaces.some(({ path }) => isSameWorktree(path, workspaceSelection));
    // Others have made worktrees in the project's folder, too. Kez starts there as in any folder.
    if (folder !== null && isExisting && !isWorkspace) return null;
    return resolveJorviAgentSpawnTarget({ projectId, workspaceSelection, workspaces });
}

/** Throws an error with a text for the user if something is missing. Nothing has been sent to a computer by then. */
export function planStart(given: StartGiven): StartPlan {
    const { draft, shown, agentDefaults } = given;
    const computer = chooseComputer(given);

    const bot = draft.createsBot && !shown ? botOf(draft) : null;
    const harness = bot ? 'kez' : (shown?.harness ?? resolveChoiceAgent(computer, draft.agentType));
    const isKez = harness === 'kez';
    const machine = chooseMachine(computer, harness);
    const kez = isKez ? getKezMachineSessionCreation(machine.metadata) : null;
    if (isKez && !kez) refuse('This machine cannot start Ombrix agent sessions');
    if (kez?.models.length === 0) refuse(t('newSession.kezHasNoModel'));
    if (bot && !kez?.supportsBots) {
        refuse('Ombrix Agent on this computer cannot create bots yet. Update it and try again.');
    }

    // Modes that were chosen for another harness say nothing about this one.
    const chosen = harness === draft.agentType ? draft : NO_MODES;
    const modes =
        shown ??
        resolveStartModes(chosen, harness, machine, kez, agentDefaults) ??
        refuse('The selected agent configuration is unavailable');

    const projectId = draft.selectedProjectId?.trim();
    if (projectId && !isKez) {
        refuse(
            'Only Ombrix Agent knows where this project is, so no other harness can open it. ' +
                'Switch the harness back to Ombrix Agent, or pick the project’s folder.',
        );
    }
    const path = draft.selectedPath?.trim() || '~';

    const selection = shown?.worktree ?? selectedWorktree(draft);
    const target = isKez ? chooseTarget(given, computer, selection, bot) : null;
    const supportsWorktrees = kez ? kez.supportsWorktrees : getSupportsWorktree(harness);
    const worktreeMachine = target ? null : resolveWorktreeCreationMachine(computer, harness, supportsWorktrees);
    const worktree = selection === NEW_WORKTREE && !target && !worktreeMachine ? NO_WORKTREE : selection;

    const { permissionMode, modelMode, effortLevel } = modes;
    return {
        harness,
        machine,
        kez,
        directory: resolveAbsolutePath(path, machine.metadata?.homeDir),
        worktree,
        worktreeMachine,
        target,
        modes: { permissionMode, modelMode, effortLevel },
        firstMessage: bot
            ? { text: '', attachments: [] }
            : { text: draft.input.trim(), attachments: draft.attachments },
        signature: buildSpawnRequestSignature({
            machineId: machine.id,
            agent: harness,
            place: projectId ? projectPlaceKey(projectId) : path,
            worktree,
            modelKey: modelMode,
            permissionMode,
            effort: effortLevel,
            bot,
        }),
    };
}

function botOf({ botName, botFaceSeeds, botFaceSlot }: NewSessionDraft): { name: string; faceSeed: string } {
    const name = botName.trim();
    const problem = describeBotNameProblem(name);
    return problem ? refuse(problem) : { name, faceSeed: botFaceSeeds[botFaceSlot] ?? '' };
}
