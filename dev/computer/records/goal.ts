/*
 * Builds the goal part of an agent's state from the session's metadata. Both exported functions
 * take the source, the conversation id and the time of observation from `origin`. An active goal
 * needs a conversation id, while an inactive one is also built without it.
 */
import type { AgentGoalStatus } from '@/wire/agentState';
import type { Metadata } from '@/wire/metadata';

/** The goal bar shows only a goal of the conversation that the session's metadata names. */
function origin({ flavor, claudeSessionId, codexThreadId }: Metadata) {
    // Every flavor but `codex`, even a missing one, counts as `claude`. A Gemini session thus has
    // no `claudeSessionId` to offer, and `activeGoal` throws.
    const source: 'claude' | 'codex' = flavor === 'codex' ? 'codex' : 'claude';
    return { source, sourceSessionId: source === 'codex' ? codexThreadId : claudeSessionId, observedAt: Date.now() };
}

export function activeGoal(metadata: Metadata, text: string): AgentGoalStatus {
    const { sourceSessionId, ...from } = origin(metadata);
    if (!sourceSessionId) throw new Error('Only Claude Code and Codex sessions have goals');
    return { status: 'active', ...from, sourceSessionId, text, capabilities: { edit: true, clear: true } };
}

export function inactiveGoal(metadata: Metadata): AgentGoalStatus {
    return { status: 'inactive', ...origin(metadata), reason: 'cleared' };
}
