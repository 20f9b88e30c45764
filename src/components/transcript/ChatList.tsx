import { memo } from 'react';
import { View } from 'react-native';
import { useHeaderHeight } from '@/components/kit/dimensions/useLayoutDimensions';
import { useSafeArea } from '@/platform/screen/safeArea';
import type { ChatListProps } from './chatListProps';
import { ListRow } from './list/ListRow';
import { OLDER_ROW_HEIGHT, OlderMessagesRow } from './list/OlderMessagesRow';
import { useListItems } from './list/useListItems';
import { useMessagesByFrame } from './list/useMessagesByFrame';
import { useOlderPages } from './list/useOlderPages';
import { useOpeningTimes } from './list/useOpeningTimes';
import { useRenderWindow } from './list/useRenderWindow';
import { RowList } from './rows/RowList';
import { useRowLayout } from './rows/useRowLayout';
import { useRowsInSight } from './rows/useRowsInSight';
import { ScrollToNewestButton } from './scroll/ScrollToNewestButton';
import { useOverlaySignals } from './scroll/useOverlaySignals';

/** A session's transcript, with the newest entry at the bottom. Another session gets another list. */
export const ChatList = memo((props: ChatListProps) => {
    const roomForHeader = useHeaderHeight() + useSafeArea().top + 32;
    return <SessionList key={props.session.id} {...props} topInset={props.topContentInset ?? roomForHeader} />;
});

function SessionList({
    session,
    active: isActive = true,
    topInset,
    ...surroundings
}: ChatListProps & { topInset: number }) {
    const { id: sessionId, metadata } = session;
    const { bottomContentInset = 0, scrollButtonInset } = surroundings;

    const { messages, hasMoreOlder, isLoadingOlder } = useMessagesByFrame(sessionId);
    const { window, widen } = useRenderWindow(messages);
    const { items, toggle } = useListItems(session, window, isActive, bottomContentInset);
    const { layout, scrollerRef } = useRowLayout(topInset + OLDER_ROW_HEIGHT);
    const { tracker } = layout;
    const { status, retry, loadMore } = useOlderPages(tracker, {
        sessionId,
        isActive,
        hasMoreOlder,
        isLoadingOlder,
        oldestItemId: items.at(-1)?.id ?? null,
        listedCount: window.length,
        loadedCount: messages.length,
        widen,
    });
    useOverlaySignals(tracker, surroundings);
    useOpeningTimes(sessionId, items.length - 1, isActive);
    const viewport = useRowsInSight(layout);

    return (
        <View style={fill}>
            <RowList
                layout={layout}
                scrollerRef={scrollerRef}
                items={items}
                renderItem={(item) => (
                    <ListRow key={item.id} {...{ item, sessionId, metadata, layout, viewport }} onToggle={toggle} />
                )}
                beyondRows={<OlderMessagesRow status={status} inset={topInset} onRetry={retry} onLoadMore={loadMore} />}
            />
            <ScrollToNewestButton
                tracker={tracker}
                bottom={scrollButtonInset === undefined ? 4 + bottomContentInset : 16 + scrollButtonInset}
            />
        </View>
    );
}

const fill = { flex: 1 };
