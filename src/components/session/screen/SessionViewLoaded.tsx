/*
 * Puts a session's transcript, notices and composer together, and also serves a chat whose session
 * does not exist yet. `useDockLayout` joins the parts: the composer's layout and the dock's inset
 * go into it through callbacks, and it returns the props that fit the list to them. Whether the
 * transcript or a placeholder shows depends on the session, its messages, the pending chat and the
 * entry. The composer reaches the transcript through a ref.
 */
import { useRef } from 'react';
import { View } from 'react-native';
import { Deferred } from '@/components/kit/Deferred';
import { useHeaderHeight } from '@/components/kit/dimensions/useLayoutDimensions';
import { ChatList } from '@/components/transcript/ChatList';
import type { TranscriptHandle } from '@/components/transcript/chatListProps';
import { useSessionVisibility } from '@/components/transcript/useSessionVisibility';
import { useSessionEntry } from '@/hooks/start/useSessionEntry';
import { useSafeArea } from '@/platform/screen/safeArea';
import type { PendingChat } from '@/sync/newSession/pendingChats';
import { retrySessionEntry } from '@/sync/newSession/start/sessionEntry';
import type { Session } from '@/sync/records';
import { useSessionMessagePresence } from '@/sync/storage/hooks/transcriptHooks';
import { AgentContentView } from '../dock/AgentContentView';
import { ComposerBlock } from '../dock/ComposerBlock';
import { SessionNotices } from '../dock/SessionNotices';
import { useDockLayout } from '../dock/useDockLayout';
import { EmptyMessages } from '../placeholders/EmptyMessages';
import { LoadingSession } from '../placeholders/LoadingSession';
import { PendingChatPlaceholder } from '../placeholders/PendingChatPlaceholder';
import { SessionEntryBar, SessionEntryKeepAwake, SessionEntryPlaceholder } from '../placeholders/SessionEntry';
import { CliVersionNotice } from './CliVersionNotice';
import { resolveTopInsets } from './transcriptInsets';
import { usePosture } from './usePosture';

interface SessionViewLoadedProps {
    /** Null while a pending chat has no session. */
    sessionId: string | null;
    /**
     * May be null while a pending chat or an entry stands in for the session.
     */
    session: Session | null;
    pending?: PendingChat | null;
    /** The session's screen is in front. */
    active?: boolean;
    /** Shown inside another screen, as a side chat is. */
    embedded?: boolean;
    /** The height of what hangs below the header. */
    headerAccessoryHeight?: number;
    /**
     * Passed on to the transcript. `SessionView` leaves it out unless the posture is upright.
     */
    onHeaderBackdropVisibilityChange?: (isVisible: boolean) => void;
}

/** The transcript, or what stands in for it, and below it the notices and the composer. */
export function SessionViewLoaded(props: SessionViewLoadedProps) {
    const { sessionId, session, pending = null, active = true, embedded = false, headerAccessoryHeight = 0 } = props;
    const posture = usePosture();
    const floatingDock = posture === 'upright';
    const safeTop = useSafeArea().top;
    const headerBottom = safeTop + useHeaderHeight() + headerAccessoryHeight;
    // Zero when embedded or when the dock does not float, because the header then covers nothing
    // here. Upright with a safe area of 47, a header of 44 and an accessory of 40, it is 131.
    const coveredTop = floatingDock && !embedded ? headerBottom : 0;
    const dock = useDockLayout(sessionId, floatingDock);
    // Hooks have to run on each render in the same order, so this one is also called while there
    // is no session id.
    const { hasMessages, isLoaded } = useSessionMessagePresence(sessionId ?? '');
    const entry = useSessionEntry(sessionId);
    useSessionVisibility(sessionId ?? '', active, embedded);
    const transcript = useRef<TranscriptHandle>(null);
    const retryEntry = () => void retrySessionEntry(sessionId ?? '');

    // The key gives another session a fresh list, so that no scroll position or other state of the
    // previous one carries over. Without messages `Deferred` stays mounted but empty, and a
    // placeholder takes the page.
    const content = session && (
        <Deferred>
            {hasMessages ? (
                <ChatList
                    key={session.id}
                    handleRef={transcript}
                    session={session}
                    active={active}
                    {...resolveTopInsets({ posture, embedded, safeTop, headerAccessoryHeight })}
                    {...dock.list}
                    onHeaderBackdropVisibilityChange={props.onHeaderBackdropVisibilityChange}
                />
            ) : null}
        </Deferred>
    );

    // A session without messages counts as empty only once it is loaded; until then it shows as
    // loading. Without a session, a pending chat goes before an entry. With messages this stays
    // null.
    let placeholder = null;
    if (session && !hasMessages) {
        placeholder = isLoaded ? <EmptyMessages key={session.id} session={session} /> : <LoadingSession />;
    } else if (!session && pending) placeholder = <PendingChatPlaceholder pending={pending} />;
    else if (!session && entry) placeholder = <SessionEntryPlaceholder entry={entry} onRetry={retryEntry} />;

    // Only the composer is measured, without the notices above it. An entry shows as a bar here
    // once there is a session, since its placeholder is for the time before that. `showSent` is
    // skipped while no list is mounted, as with the first message.
    const input = (
        <>
            <SessionNotices session={session} isReady={active && isLoaded} visible={dock.showStatusDetails} />
            <View onLayout={dock.onComposerLayout}>
                <ComposerBlock
                    {...{ sessionId, session, pending, active, embedded, headerBottom }}
                    entryBar={entry && session ? <SessionEntryBar entry={entry} onRetry={retryEntry} /> : null}
                    // Otherwise the new message, and what the agent asks in return, could be out of sight.
                    onSend={() => transcript.current?.showSent()}
                    showStatusDetails={dock.showStatusDetails}
                    onActionAreaOffsetChange={dock.onActionAreaOffsetChange}
                />
            </View>
        </>
    );

    // `entry?.error === null` also fails without an entry, as undefined is not null. The screen is
    // thus kept awake only while an entry exists, has not failed and its screen is in front.
    return (
        <>
            <AgentContentView
                content={content}
                placeholder={placeholder}
                input={input}
                floatingDock={floatingDock}
                coveredTop={coveredTop}
                onDockInsetChange={dock.onDockInsetChange}
            />
            {posture === 'sideways' ? null : <CliVersionNotice metadata={session?.metadata} coveredTop={coveredTop} />}
            {active && entry?.error === null ? <SessionEntryKeepAwake /> : null}
        </>
    );
}
