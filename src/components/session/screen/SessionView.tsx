/*
 * Works out what the screen of a session shows and lays the header over it. `useShownChat` tells
 * whether the route's own session or a pending chat is in view; the session, the header's place
 * and the tab strip follow from that. `resolveScreenState` then turns these facts into a
 * transcript, a loading sign or a reason for absence. In the upright posture the body runs beneath
 * the header, and the transcript reports back whether the header needs its backdrop.
 */
import { useIsFocused } from 'expo-router';
import { useState } from 'react';
import { View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { useHeaderHeight } from '@/components/kit/dimensions/useLayoutDimensions';
import { MobileGlassBackdrop } from '@/components/kit/glass/MobileGlassBackdrop';
import { useSessionAbsence } from '@/hooks/session/useSessionAbsence';
import { useSessionEntry } from '@/hooks/start/useSessionEntry';
import { useSafeArea } from '@/platform/screen/safeArea';
import { useIsDataReady } from '@/sync/storage/hooks/sessionHooks';
import { SessionHeader } from '../header/SessionHeader';
import { LoadingSession } from '../placeholders/LoadingSession';
import { SessionAbsent } from '../placeholders/SessionAbsent';
import { useShownChat } from '../tabs/useShownChat';
import { useProjectWorktreeSummary } from '../tabs/useWorktreeTabs';
import { WorktreeTabStrip } from '../tabs/WorktreeTabStrip';
import { WORKTREE_TAB_STRIP_HEIGHT } from '../tabs/worktreeTabs';
import { SessionViewLoaded } from './SessionViewLoaded';
import { resolveScreenState } from './screenState';
import { usePosture } from './usePosture';
import { useShownSession } from './useShownSession';

/** The screen of one session. It may be mounted long before it is shown: a touched row prepares it. */
export function SessionView({ id }: { id: string }) {
    const { pending, show } = useShownChat(id);
    // Null for a pending chat that has no session yet. It must not fall back to `id`, or the
    // route's session would appear in place of the new chat.
    const sessionId = pending ? pending.sessionId : id;
    const session = useShownSession(sessionId);
    const anchor = useShownSession(pending?.anchorSessionId ?? null);
    // A pending chat without a session borrows its place from the anchor session, so the header
    // and the tab strip still have a computer and project to refer to.
    const placeSession = session ?? anchor;
    const worktree = useProjectWorktreeSummary(placeSession?.id ?? id);
    const tabsHeight = worktree ? WORKTREE_TAB_STRIP_HEIGHT : 0;
    const isDataReady = useIsDataReady();
    const hasEntry = useSessionEntry(id) !== null;
    // The id is passed on only if neither a pending chat nor an entry explains why there may be no
    // session.
    const absence = useSessionAbsence(pending || hasEntry ? null : id);
    const screen = resolveScreenState({ isDataReady, session, isPendingChat: pending !== null, hasEntry, absence });
    const isFocused = useIsFocused();
    const posture = usePosture();
    // With a safe area of 47, a header of 44 and no tabs this is 91. It pushes the body down
    // unless the posture is upright; there `SessionViewLoaded` works out the insets itself.
    const headerBottom = useSafeArea().top + useHeaderHeight() + tabsHeight;
    const [isBackdropVisible, setBackdropVisible] = useState(false);
    // The listener is handed down in this posture only, so a turn of the device could leave the
    // last value standing. Setting state during render is fine here: React renders again at once,
    // and the condition is false by then.
    const isUnderHeader = posture === 'upright';
    // Without its listener the transcript can no longer tell when nothing lies under the header any more.
    if (isBackdropVisible && !isUnderHeader) setBackdropVisible(false);
    // The strip gets the route's `id`, not `sessionId`, which may be null. In the last branch
    // `screen.kind` can only be a reason for absence, as the loaded and loading kinds are dealt
    // with before it.
    return (
        <View style={styles.screen}>
            <MobileGlassBackdrop enabled={posture !== 'tablet'} />
            {/* First in the tree, so that a screen reader reads it first. */}
            <View style={styles.header}>
                <SessionHeader
                    title={screen.title}
                    isConnected={screen.isConnected}
                    isLoading={screen.kind === 'loading'}
                    sessionId={session?.id}
                    metadata={session?.metadata}
                    placeId={placeSession?.id}
                    placeMetadata={placeSession?.metadata}
                    worktree={worktree}
                    backdropVisible={isBackdropVisible}
                />
                {worktree ? <WorktreeTabStrip sessionId={id} onShow={show} /> : null}
            </View>
            <View style={[styles.body, { marginTop: isUnderHeader ? 0 : headerBottom }]}>
                {screen.kind === 'loaded' ? (
                    <SessionViewLoaded
                        sessionId={sessionId}
                        session={session}
                        pending={pending}
                        headerAccessoryHeight={tabsHeight}
                        active={isFocused}
                        onHeaderBackdropVisibilityChange={isUnderHeader ? setBackdropVisible : undefined}
                    />
                ) : (
                    <View style={styles.centre}>
                        {screen.kind === 'loading' ? <LoadingSession /> : <SessionAbsent absence={screen.kind} />}
                    </View>
                )}
            </View>
        </View>
    );
}

/**
 * `box-none` lets touches between the header's controls reach the transcript beneath. As the
 * header comes first in the tree, it needs the higher `zIndex` to be drawn above the body.
 */
const styles = StyleSheet.create((theme) => ({
    // The grey of other pages would hide the edges of composer and cards. `clip` keeps a browser from scrolling this
    // view when a field in it takes the focus.
    screen: { flex: 1, backgroundColor: theme.colors.header.background, _web: { overflow: 'clip' as 'hidden' } },
    header: { position: 'absolute', top: 0, left: 0, right: 0, zIndex: 1, pointerEvents: 'box-none' },
    body: { flex: 1, zIndex: 0 },
    centre: { flex: 1, alignItems: 'center', justifyContent: 'center' },
}));
