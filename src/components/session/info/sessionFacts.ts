/*
 * Turns raw session metadata into short texts and row data for display. The sandbox and the
 * permission flag are typed as unknown, so their shape is checked here before anything is read
 * from them.
 */
import { SHORT_HARNESS_NAMES } from '@/constants/harnesses';
import { getKezIdentity } from '@/sync/agents/kezStatus';
import { formatPathRelativeToHome } from '@/utils/paths/homePath';
import { fieldsOf } from '@/utils/values/fields';
import type { Metadata } from '@/wire/metadata';

/**
 * Meant for identifiers of 16 characters or more; in shorter ones the two ends overlap.
 */
export const shortenIdentifier = (id: string): string => `${id.slice(0, 8)}...${id.slice(-8)}`;

/**
 * In a Map the later entry wins, so "gpt" and "openai" read as Codex whatever the harness names
 * hold.
 */
const PROVIDERS = new Map([...Object.entries(SHORT_HARNESS_NAMES), ['gpt', 'Codex'], ['openai', 'Codex']]);

export function formatProvider(metadata: Metadata): string {
    // An empty flavor also counts as claude, hence || and not ??.
    const flavor = metadata.flavor || 'claude';
    // The name from the Kez identity comes first, then the short name. An unknown flavor is shown
    // as it is.
    return getKezIdentity(metadata)?.providerName ?? PROVIDERS.get(flavor) ?? flavor;
}

export function formatSandboxMetadata(sandbox: unknown, homeDir?: string): string {
    if (sandbox === null || sandbox === undefined) return 'Disabled';
    if (typeof sandbox !== 'object') return String(sandbox);
    const { enabled, sessionIsolation, networkMode, workspaceRoot } = fieldsOf(sandbox);
    if (enabled === false) return 'Disabled';
    // False if there is no workspace path; the filter below drops it, since it keeps only strings
    // with content.
    const workspace = typeof workspaceRoot === 'string' && formatPathRelativeToHome(workspaceRoot, homeDir);
    const details = Object.entries({ isolation: sessionIsolation, network: networkMode, workspace })
        .filter(([, value]) => typeof value === 'string' && value !== '')
        .map(([name, value]) => `${name}=${value}`);
    return ['Enabled', ...details].join(' | ');
}

export function formatDangerouslySkipPermissionsMetadata(
    flag: unknown,
    flavor: string | null | undefined,
    permissionMode: string | null | undefined,
    sandbox: unknown,
): string {
    // An explicit false wins even over bypassPermissions.
    if (typeof flag === 'boolean') return flag ? 'Enabled' : 'Disabled';
    if (permissionMode === 'bypassPermissions' || permissionMode === 'yolo') return 'Enabled';
    // A missing flavor is not taken for claude here, unlike in formatProvider, and gives
    // "Unknown".
    return flavor === 'claude' && fieldsOf(sandbox).enabled === true ? 'Enabled' : 'Unknown';
}

/** What goes on in the background of a session: only the kinds of which there is any. */
export function describeActivity(activity: Metadata['activity']) {
    if (!activity) return [];
    const { subagents, workflows, processes, tasks } = activity;
    const kinds = [
        [
            'Subagents',
            'people-outline',
            subagents.running + subagents.queued,
            `${subagents.running} running · ${subagents.queued} queued`,
        ],
        ['Workflows', 'git-network-outline', workflows.running, `${workflows.running} running`],
        ['Background processes', 'terminal-outline', processes.running, `${processes.running} running`],
        [
            'Tasks',
            'checkbox-outline',
            tasks.pending + tasks.inProgress,
            `${tasks.inProgress} in progress · ${tasks.pending} pending`,
        ],
    ] as const;
    // The count only decides whether a kind is listed: 0 running and 2 queued subagents count 2,
    // so the row stays and reads "0 running · 2 queued".
    return kinds.filter(([, , count]) => count > 0).map(([title, icon, , detail]) => ({ title, icon, detail }));
}
