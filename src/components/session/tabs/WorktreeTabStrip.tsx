/*
 * Shows the tabs of the workspace to which the screen's session or pending chat belongs, and lets
 * the user switch, archive or add. `WorktreeTabStrip` turns the address into two ids, one to find
 * the workspace and one to mark the tab, and `Strip` draws the result. Sessions and starting chats
 * are merged into one row, whose scroll position `useTabScroll` keeps. Switching goes through
 * `onShow`, which changes what the same screen shows. Since that mounts the strip anew, the time
 * of the last added chat lives outside the components.
 */
import { router } from 'expo-router';
import { type GestureResponderEvent, Pressable, ScrollView, View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { isLeftOver } from '@/components/kit/decision/isLeftOver';
import { layout } from '@/components/kit/dimensions/layout';
import { Icon } from '@/components/kit/Icon';
import { usePendingChat, usePendingChatsBeside } from '@/hooks/start/usePendingChat';
import { startDialogs } from '@/hooks/start/useStartSessionFromDraft';
import { startPendingChat } from '@/sync/newSession/pendingChatStart';
import { openPendingChat } from '@/sync/newSession/pendingChats';
import { useSessionListViewData } from '@/sync/storage/hooks/sessionHooks';
import { findProjectWorktree, type ProjectWorktree } from '@/sync/storage/sessionList/projectWorktrees';
import { sessionOf } from '@/sync/storage/sessionOf';
import { storage } from '@/sync/storage/storage';
import { trackSessionSwitched } from '@/sync/track';
import { t } from '@/text/t';
import { useTabScroll } from './useTabScroll';
import { selectWorktree } from './useWorktreeTabs';
import { WorktreeTab } from './WorktreeTab';
import { neighbouringTabId, resolveWorktreeTabs, WORKTREE_TAB_STRIP_HEIGHT } from './worktreeTabs';

interface Props {
    /** The id in the screen's address, which names a session or a pending chat. */
    sessionId: string;
    /** Shows another session or chat in the same screen. */
    onShow: (id: string) => void;
}

/** The sessions of one workspace, the chats that are starting beside them, and a button for one more. */
export function WorktreeTabStrip({ sessionId, onShow }: Props) {
    const chat = usePendingChat(sessionId);
    // For a plain session both ids are the address itself. For a chat "p" opened beside session
    // "A", the anchor is "A" and the selected id is "p". Once the chat has its session "N", the
    // selected id becomes "N", although the address may still say "p".
    const anchorId = chat?.anchorSessionId ?? sessionId;
    const selectedId = chat?.sessionId ?? sessionId;
    const items = useSessionListViewData();
    // While a chat is starting, its own id is no session in the list, so the anchor has to find
    // the workspace. If the anchor is no longer listed, the chat's own session can still find it.
    const worktree = findProjectWorktree(items, anchorId) ?? findProjectWorktree(items, selectedId);
    return worktree && <Strip {...{ worktree, anchorId, selectedId, onShow }} />;
}

/** When the last chat was added. Every switch of tabs mounts the strip anew, also that to the new chat. */
let addedAt = Number.NEGATIVE_INFINITY;

interface StripProps extends Pick<Props, 'onShow'> {
    worktree: ProjectWorktree;
    anchorId: string;
    /**
     * A session's id, or the pending chat's own id as long as that chat has no session.
     */
    selectedId: string;
}

function Strip({ worktree, anchorId, selectedId, onShow }: StripProps) {
    // All sessions of the workspace, including one that `resolveWorktreeTabs` leaves out below
    // because a starting chat stands for it.
    const tabIds = worktree.tabs.map(({ id }) => id);
    const { tabs, pending } = resolveWorktreeTabs(worktree.tabs, usePendingChatsBeside(tabIds));
    const { ref, row, onTabLayout } = useTabScroll(worktree.id, selectedId);

    const onSelect = (id: string) => {
        // Without this, a press on the current tab would be tracked as a switch and would show the
        // same id again.
        if (id === selectedId) return;
        // A starting chat has no session under its id, so switching to it is not tracked.
        const session = sessionOf(id);
        if (session) trackSessionSwitched(session);
        onShow(id);
    };
    const onBeforeArchive = (id: string) => {
        // Archiving a tab in the background leaves the screen as it is.
        if (id !== selectedId) return;
        const state = storage.getState();
        // Reads the store at the time of the call, since the list may have changed after the
        // render that made this handler. The session must still be listed here:
        // `neighbouringTabId` returns null for an id it does not find, and the screen would go
        // back instead of to a neighbour.
        const neighbour = neighbouringTabId(selectWorktree(state, id)?.tabs ?? [], id);
        if (neighbour) onShow(neighbour);
        else router.back();
    };
    const add = (press: GestureResponderEvent) => {
        // In a full strip the button stays under the finger.
        if (isLeftOver(press, addedAt)) return;
        // The new chat needs a real session as its source. If the selected tab is itself a
        // starting chat, the session it was opened beside serves instead.
        const source = sessionOf(selectedId) ?? sessionOf(anchorId);
        if (!source) return;
        // Has to be set before `onShow`, so that the strip mounted for the new chat already knows
        // the time when a second tap arrives. It uses the clock of `performance.now()`, which
        // starts anew with the app.
        addedAt = performance.now();
        // The record must exist before the screen shows its id, because `usePendingChat` looks it
        // up by that id. The start itself comes last, so the tab is there while the session is
        // still being made.
        const { id } = openPendingChat(source.id, tabIds);
        onShow(id);
        startPendingChat(id, source, startDialogs);
    };
    // Starting chats follow the sessions, all under one placeholder name. Only the fields that
    // `WorktreeTab` knows are picked, since each entry is spread into its props.
    const shown = [
        ...tabs.map(({ id, name, state, hasUnread }) => ({ id, name, state, hasUnread })),
        ...pending.map(({ id }) => ({ id, name: t('session.newChat'), state: 'starting' as const })),
    ];
    return (
        <View style={styles.strip}>
            <View style={styles.pill}>
                <ScrollView
                    {...row}
                    ref={ref}
                    role="tablist"
                    horizontal
                    showsHorizontalScrollIndicator={false}
                    keyboardShouldPersistTaps="always"
                    style={styles.row}
                    contentContainerStyle={styles.tabs}
                >
                    {shown.map((tab) => (
                        <WorktreeTab
                            key={tab.id}
                            {...tab}
                            {...{ onSelect, onBeforeArchive }}
                            isSelected={tab.id === selectedId}
                            onLayout={onTabLayout}
                        />
                    ))}
                </ScrollView>
                <View style={styles.divider} />
                <Pressable
                    role="button"
                    aria-label={t('sidebar.newSession')}
                    style={({ pressed }) => [styles.add, pressed && styles.pressed]}
                    onPress={add}
                >
                    <Icon name="add" size={20} style={styles.plus} />
                </Pressable>
            </View>
        </View>
    );
}

/**
 * The strip is as wide as the header, but `box-none` lets touches beside the pill reach what lies
 * below, while the pill itself takes them. The row shrinks and does not grow: few tabs make a
 * short pill, and many scroll while the button keeps its 48 points.
 */
const styles = StyleSheet.create((theme) => ({
    strip: {
        alignSelf: 'center',
        alignItems: 'center',
        width: '100%',
        maxWidth: layout.headerMaxWidth,
        height: WORKTREE_TAB_STRIP_HEIGHT,
        paddingTop: 10,
        paddingHorizontal: 12,
        pointerEvents: 'box-none',
    },
    pill: {
        flexDirection: 'row',
        maxWidth: '100%',
        height: 40,
        overflow: 'hidden',
        borderRadius: 20,
        borderWidth: StyleSheet.hairlineWidth,
        borderColor: theme.colors.glass.divider,
        backgroundColor: theme.colors.surface,
        pointerEvents: 'auto',
    },
    row: { flexGrow: 0, flexShrink: 1 },
    tabs: { gap: 2, paddingHorizontal: 4 },
    divider: { width: StyleSheet.hairlineWidth, marginVertical: 10, backgroundColor: theme.colors.glass.divider },
    add: { width: 48, alignItems: 'center', justifyContent: 'center', _web: { outlineOffset: -2 } },
    pressed: { opacity: 0.55 },
    plus: { color: theme.colors.header.tint },
}));
