/** The fields of a session that the user chooses here and that are pushed to its computer. */
export type AgentModeKey = 'permissionMode' | 'modelMode' | 'effortLevel';

/**
 * How many pushes of each field are under way. While there is one, the metadata that arrives is older than the user's
 * choice. Pushes overlap, so they are counted.
 */
const pending = new Map<string, Map<AgentModeKey, number>>();

export function markAgentModePushPending(sessionId: string, keys: readonly AgentModeKey[]): void {
    const counts = pending.get(sessionId) ?? new Map<AgentModeKey, number>();
    pending.set(sessionId, counts);
    for (const key of keys) counts.set(key, (counts.get(key) ?? 0) + 1);
}

export function clearAgentModePushPending(sessionId: string, keys: readonly AgentModeKey[]): void {
    const counts = pending.get(sessionId);
    if (!counts) return;
    for (const key of keys) {
        const count = counts.get(key) ?? 0;
        if (count > 1) counts.set(key, count - 1);
        else counts.delete(key);
    }
    if (counts.size === 0) pending.delete(sessionId);
}

export function isAgentModePushPending(sessionId: string, key: AgentModeKey): boolean {
    return pending.get(sessionId)?.has(key) === true;
}
