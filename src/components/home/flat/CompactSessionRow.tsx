/*
 * Draws one session as a compact row inside a swipe wrapper that can archive it. The swipe runs
 * stop through an action hook, whose busy flag goes back to the wrapper and also puts a spinner in
 * place of the mark. Otherwise SessionMark picks a single sign from the session's state, unread
 * flag and draft. The row itself holds no session data beyond its props.
 */
import { memo } from 'react';
import { View } from 'react-native';
import { StyleSheet, useUnistyles } from 'react-native-unistyles';
import { Icon } from '@/components/kit/Icon';
import { Spinner } from '@/components/kit/Spinner';
import { StatusDot } from '@/components/kit/StatusDot';
import { Text } from '@/components/kit/Text';
import { useIsSessionStarting } from '@/components/sessionActions/sessionTasks';
import { SessionShortcutHintBadge } from '@/components/shell/shortcutHints';
import { stopSession } from '@/hooks/session/endSession';
import { useJorviAction } from '@/hooks/useJorviAction';
import { waitsForUser } from '@/sync/sessions/sessionState';
import type { SessionRowData } from '@/sync/storage/sessionList/sessionRowData';
import { sessionOf } from '@/sync/storage/sessionOf';
import { SpokenDot } from '../rows/rowParts';
import { SessionPressable } from '../rows/SessionPressable';
import { SwipeToArchive } from './SwipeToArchive';

interface Props {
    session: SessionRowData;
    selected: boolean;
    showBorder: boolean;
}

/**
 * The row has only list data, so the full session is looked up by id when the action runs. If it
 * is gone by then, nothing is stopped.
 */
async function stop(sessionId: string): Promise<void> {
    const session = sessionOf(sessionId);
    if (session) await stopSession(session);
}

/** A session in a small row, below the heading that says where it runs. */
export const CompactSessionRow = memo(({ session, selected, showBorder }: Props) => {
    const [isStopping, onArchive] = useJorviAction(() => stop(session.id));
    // Starting is tracked apart from the session's state, and it takes the place of the mark just
    // as stopping does.
    const isStarting = useIsSessionStarting(session.id);
    // The wrapper tells its child whether the row is moved, and the press is disabled for that
    // time, so that a touch on a swiped row does not open the session.
    return (
        <SwipeToArchive sessionId={session.id} isArchiving={isStopping} onArchive={onArchive}>
            {(isMoved) => (
                <SessionPressable
                    sessionId={session.id}
                    selected={selected}
                    disabled={isMoved}
                    isAtWork={session.state === 'thinking'}
                    style={styles.row}
                >
                    <Text numberOfLines={2} style={[styles.name, session.state === 'disconnected' && styles.quiet]}>
                        {session.name}
                    </Text>
                    <SessionShortcutHintBadge sessionId={session.id} />
                    <View style={styles.mark}>
                        {isStarting || isStopping ? <Spinner /> : <SessionMark session={session} />}
                    </View>
                    {showBorder ? <View style={styles.border} /> : null}
                </SessionPressable>
            )}
        </SwipeToArchive>
    );
});

/** The one thing about the session that matters most now. */
function SessionMark({ session: { state, hasUnread, hasDraft } }: { session: SessionRowData }) {
    // The checks run from most to least urgent and the first match wins. A thinking session with
    // something unread gets the steady unread dot, not the pulsing one, and a session that waits
    // for the user keeps its pulse even if it is unread.
    const { accent, status, textSecondary } = useUnistyles().theme.colors;
    if (waitsForUser(state)) {
        return <SpokenDot state={state} color={status.working} isPulsing />;
    }
    if (hasUnread) return <SpokenDot state={state} color={accent} />;
    switch (state) {
        case 'thinking':
            return <StatusDot color={accent} isPulsing />;
        // A draft is visible only here: once the session has something unread or starts thinking,
        // the pencil gives way.
        case 'waiting':
            return hasDraft ? (
                <Icon name="pencil" size={14} style={styles.quiet} />
            ) : (
                <StatusDot color={textSecondary} />
            );
        // No mark, as the row already shows the name in the quiet colour. A disconnected session
        // with something unread has returned its dot above.
        case 'disconnected':
            return null;
    }
}

/**
 * The mark keeps its 18 by 18 box even when it is empty, so the name does not change width as
 * signs come and go. The border is positioned absolutely and adds nothing to the row's height.
 */
const styles = StyleSheet.create((theme) => ({
    row: {
        flexDirection: 'row',
        alignItems: 'center',
        gap: 8,
        minHeight: 56,
        paddingHorizontal: 14,
        paddingVertical: 8,
        backgroundColor: theme.colors.surface,
    },
    name: { flex: 1, minWidth: 0, fontSize: 15, lineHeight: 19, color: theme.colors.text },
    quiet: { color: theme.colors.textSecondary },
    mark: { width: 18, height: 18, alignItems: 'center', justifyContent: 'center' },
    border: {
        position: 'absolute',
        right: 0,
        bottom: 0,
        left: 0,
        height: StyleSheet.hairlineWidth,
        backgroundColor: theme.colors.divider,
    },
}));
