/*
 * Builds the metadata record of a new session from a `SessionPlan`. Fields that all harnesses
 * share come first, then those of the harness, and last the plan's `extra`, so that later groups
 * override earlier ones. Kez takes a branch of its own, where `kezMetadata` supplies a complete
 * set from the catalog; the other harnesses draw on `DEFAULT_MODES`. Project and workspace ids
 * come from the same functions that `Places` uses, which lets a target's id be matched to a
 * session's folder.
 */
import { basename } from 'node:path';
import type { Harness } from '@/constants/harnesses';
import type { Metadata } from '@/wire/metadata';
import { KEZ_CATALOG, KEZ_CLIENT } from './kezCatalog';
import { CURRENT_CLI_VERSION, HOST } from './machineMetadata';
import { projectId, projectPath, workspaceId } from './placeIds';

/**
 * What the caller must decide about a session; the rest of the record is constant or derived from
 * it.
 */
export interface SessionPlan {
    harness: Harness;
    /** Absolute. */
    path: string;
    homeDir: string;
    machineId: string;
    /** The agent's own id of the conversation: a Claude Code session or a Codex thread. */
    conversationId: string;
    /** Fields beyond those that every session of the harness has. */
    extra?: Partial<Metadata>;
}

/**
 * The mode fields with which a session starts. Gemini alone carries its own lists of models and
 * operating modes, and its current codes must name entries of those lists. Kez is excluded from
 * the key type because `kezMetadata` sets its modes.
 */
const DEFAULT_MODES: Record<Exclude<Harness, 'kez'>, Partial<Metadata>> = {
    claude: { permissionMode: 'default', modelMode: 'claude-opus-5', effortLevel: 'medium' },
    codex: { permissionMode: 'default', modelMode: 'gpt-5.6-sol', effortLevel: 'medium' },
    gemini: {
        models: [{ code: 'gemini-2.5-pro', value: 'Gemini 2.5 Pro', description: null }],
        currentModelCode: 'gemini-2.5-pro',
        operatingModes: [{ code: 'default', value: 'Default', description: null }],
        currentOperatingModeCode: 'default',
    },
    agy: { permissionMode: 'default', modelMode: 'Gemini 3.8 Flash', effortLevel: 'low' },
    openclaw: { permissionMode: 'default' },
};

/**
 * `extra` is spread last in both branches, so a scene can replace any field, even a shared one
 * such as `host`. The spread is shallow: an `extra` with `capabilities` replaces the whole group
 * and does not merge into it.
 */
export function newSessionMetadata(plan: SessionPlan): Metadata {
    const { harness, path, homeDir, machineId, conversationId, extra } = plan;
    const common: Metadata = {
        path,
        host: HOST,
        homeDir,
        jorviHomeDir: `${homeDir}/.jorvi`,
        os: 'linux',
        machineId,
        startedBy: 'daemon',
        startedFromDaemon: true,
        hostPid: process.pid,
    };
    // A Kez record gets neither `flavor` nor the conversation id, so `conversationId` has no
    // effect here.
    if (harness === 'kez') return { ...common, ...kezMetadata(path), ...extra };
    // The `&&` spreads add nothing when the harness differs, since spreading `false` yields no
    // fields. Only Claude Code and Codex sessions thus record the conversation id, each under a
    // field of its own, which is where `origin` looks for it.
    return {
        ...common,
        flavor: harness,
        version: CURRENT_CLI_VERSION,
        ...DEFAULT_MODES[harness],
        ...(harness === 'claude' && {
            claudeSessionId: conversationId,
            tools: ['Bash', 'Read', 'Edit', 'Write', 'Grep', 'Glob', 'Task', 'TodoWrite'],
            slashCommands: ['clear', 'compact', 'review-pr'],
            skills: ['pdf'],
            mcpServers: [{ name: 'files', status: 'connected' }],
        }),
        ...(harness === 'codex' && { codexThreadId: conversationId, sandbox: { enabled: true } }),
        ...extra,
    };
}

/** Each group of fields must be complete: one missing field in it would make the whole record unreadable. */
function kezMetadata(path: string): Partial<Metadata> {
    // Equal to `path` unless the folder lies in a worktree. For a worktree `kez-1a2b3c` of
    // `/home/ada/shop`, it is `/home/ada/shop`: the project is `project-shop` and the workspace
    // `workspace-kez-1a2b3c`.
    const project = projectPath(path);
    // The ids in `lastMode` have to name entries of `KEZ_CATALOG`: `acme` is its provider,
    // `m-large` one of its models, `medium` a thinking level of that model and `auto` an operating
    // mode. Rename them there and here together.
    return {
        version: KEZ_CLIENT.version,
        kezMetadataVersion: 1,
        client: KEZ_CLIENT,
        provider: KEZ_CATALOG.providers[0],
        ...KEZ_CATALOG,
        draft: null,
        draftUpdatedAt: null,
        lastMode: {
            providerId: 'acme',
            modelId: 'm-large',
            effort: 'medium',
            serviceTier: null,
            permissionMode: 'auto',
        },
        session: { status: 'idle', permissionMode: 'auto', modelLocked: false },
        tools: ['shell'],
        project: { id: projectId(project), kind: 'git', name: basename(project) },
        // A session in the project's own folder belongs to no workspace.
        ...(project !== path && { workspace: { id: workspaceId(path), kind: 'worktree', name: basename(path) } }),
        activity: {
            subagents: { running: 0, queued: 0, total: 0 },
            workflows: { running: 0, total: 0 },
            processes: { running: 0 },
            tasks: { pending: 0, inProgress: 0, completed: 0, total: 0 },
        },
        capabilities: {
            abort: true,
            attachments: { enabled: true, maxBytes: 10 * 1024 * 1024, mediaTypes: ['image/*'] },
            files: { browse: true, read: true, search: true, write: false },
            messageReceipts: true,
            modelSelection: true,
            reasoningSelection: true,
            permissionModeSelection: true,
            resume: false,
            shell: true,
            steering: true,
            rpcMethods: [
                'abort',
                'permission',
                'communication',
                'killSession',
                'bash',
                'readFile',
                'ripgrep',
                'gitState',
                'readFileAtRevision',
            ],
        },
    };
}
