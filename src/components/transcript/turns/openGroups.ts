import { withId, withoutId } from '@/utils/values/idSets';
import type { AgentWorkGroupItem } from './groupMessages';

/** Which work groups show their members. */
export interface OpenGroups {
    /** Groups that the person opened, and those that the person closed. */
    expanded: ReadonlySet<string>;
    closed: ReadonlySet<string>;
    /** The user messages whose turns ran while the person was looking: what was just read must not fold away. */
    watched: ReadonlySet<string>;
}

export interface Attention {
    isActive: boolean;
    isInBackground: boolean;
    /** The user message that the agent is working on. */
    runningTurnId: string | null;
}

const NONE: ReadonlySet<string> = new Set();

export const NO_OPEN_GROUPS: OpenGroups = { expanded: NONE, closed: NONE, watched: NONE };

export function isGroupOpen({ expanded, closed, watched }: OpenGroups, group: AgentWorkGroupItem): boolean {
    if (expanded.has(group.id)) return true;
    const wasWatched = group.turnUserMessageId !== null && watched.has(group.turnUserMessageId);
    return (wasWatched || group.hasPendingPermission) && !closed.has(group.id);
}

export function toggleGroup(groups: OpenGroups, group: AgentWorkGroupItem): OpenGroups {
    const { expanded, closed } = groups;
    return isGroupOpen(groups, group)
        ? { ...groups, expanded: withoutId(expanded, group.id), closed: withId(closed, group.id) }
        : { ...groups, expanded: withId(expanded, group.id), closed: withoutId(closed, group.id) };
}

/** Returns the same object if nothing changes. */
export function followAttention(
    groups: OpenGroups,
    { isActive, isInBackground, runningTurnId }: Attention,
): OpenGroups {
    if (isInBackground) return NO_OPEN_GROUPS;
    // Nothing folds while another screen covers this one: somebody who has opened a tool call comes back to the same
    // line.
    if (!isActive || runningTurnId === null || groups.watched.has(runningTurnId)) return groups;
    return { ...groups, watched: withId(groups.watched, runningTurnId) };
}
