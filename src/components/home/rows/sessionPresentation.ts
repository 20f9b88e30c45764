import type { Theme } from '@/constants/theme';
import type { SessionState } from '@/sync/sessions/sessionState';
import { waitsForUser } from '@/sync/sessions/sessionState';
import type { SessionRowData } from '@/sync/storage/sessionList/sessionRowData';

/** How every list shows what a session is doing, so that it looks the same in all of them. */

export interface StatusPresentation {
    /** The colour of a text about the state. */
    color: string;
    dotColor: string;
    isPulsing: boolean;
    /** If false, the title is grey and the avatar has no colours. */
    isConnected: boolean;
}

export function resolveSessionStatusPresentation({ colors }: Theme): Record<SessionState, StatusPresentation> {
    const status = (color: string, isPulsing: boolean, isConnected = true): StatusPresentation => ({
        color,
        dotColor: color,
        isPulsing,
        isConnected,
    });
    return {
        disconnected: status(colors.status.disconnected, false, false),
        thinking: status(colors.accent, true),
        waiting: status(colors.status.connected, false),
        permission_required: status(colors.status.working, true),
        input_required: status(colors.status.working, true),
    };
}

/** Unread results show in place of the state, except where the agent waits for the user. */
export function presentSession(
    theme: Theme,
    { state, hasUnread }: { state: SessionState; hasUnread: boolean },
): StatusPresentation {
    const presentation = resolveSessionStatusPresentation(theme)[state];
    if (!hasUnread || waitsForUser(state)) return presentation;
    const { accent } = theme.colors;
    return { ...presentation, color: accent, dotColor: accent, isPulsing: false };
}

/** "blocked": the agent waits for the user. "ready": there is something new to read. */
export type DotTone = 'blocked' | 'ready';

export interface FlatRowPresentation {
    shimmerTitle: boolean;
    topRight: { type: 'timestamp' } | { type: 'dot'; tone: DotTone };
}

/**
 * Archived rows are faded, and so are those whose computer is offline. But a session that waits for the user can still
 * be answered after its daemon has ended, so its row is not faded.
 */
export function isRowFaded(
    { state, machineOffline }: Pick<SessionRowData, 'state' | 'machineOffline'>,
    archived: boolean,
): boolean {
    return archived || (machineOffline && !waitsForUser(state));
}

/** A faded row has no dot and no shimmer that would ask for attention. */
export function resolveFlatSessionRowPresentation({
    state,
    hasUnread,
    faded,
}: {
    state: SessionState;
    hasUnread: boolean;
    faded: boolean;
}): FlatRowPresentation {
    const timestamp = { type: 'timestamp' } as const;
    if (faded) return { shimmerTitle: false, topRight: timestamp };
    if (waitsForUser(state)) return { shimmerTitle: false, topRight: { type: 'dot', tone: 'blocked' } };
    if (state === 'thinking') return { shimmerTitle: true, topRight: timestamp };
    return { shimmerTitle: false, topRight: hasUnread ? { type: 'dot', tone: 'ready' } : timestamp };
}

export function resolveFlatSessionDotColor(tone: DotTone, { colors }: Theme): string {
    return tone === 'blocked' ? colors.status.working : colors.accent;
}

/** The background of the flat list and of its rows. */
export function flatListBackgroundColor({ dark, colors }: Theme): string {
    return dark ? colors.groupped.background : '#FFFFFF';
}
