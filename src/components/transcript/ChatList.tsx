import { FlashList, type ListRenderItem } from '@shopify/flash-list';
import { memo, useCallback, useImperativeHandle, useState } from 'react';
import { View } from 'react-native';
import { useHeaderHeight } from '@/components/kit/dimensions/useLayoutDimensions';
import { ListCell } from '@/components/kit/list/ListCell';
import { useDrawAhead } from '@/components/kit/list/useDrawAhead';
import { createOpenHeight, OpenHeightContext } from '@/components/tools/prompts/openHeight';
import { SYNTAX_VIEWABILITY, SyntaxViewport } from '@/diff/colouring/SyntaxViewport';
import { useSafeArea } from '@/platform/screen/safeArea';
import type { ChatListProps } from './chatListProps';
import { ListRow } from './list/ListRow';
import { keyOfItem, type ListItem, typeOfItem, type WorkHeader } from './list/listItems';
import { OLDER_ROW_HEIGHT, OlderMessagesRow } from './list/OlderMessagesRow';
import { useListItems } from './list/useListItems';
import { useOlderPages } from './list/useOlderPages';
import { useOpenHeight } from './list/useOpenHeight';
import { useOpeningTimes } from './list/useOpeningTimes';
import { usePacedMessages } from './list/usePacedMessages';
import { useRenderWindow } from './list/useRenderWindow';
import { ScrollToNewestButton } from './scroll/ScrollToNewestButton';
import { ScrollContext, TrackedScrollView } from './scroll/TrackedScrollView';
import { useKeptPlace } from './scroll/useKeptPlace';
import { useOverlaySignals } from './scroll/useOverlaySignals';
import { useScrollTracker } from './scroll/useScrollTracker';

/** A session's transcript, with the newest entry at the bottom. Each session has a list of its own. */
export const ChatList = memo((props: ChatListProps) => {
    const roomForHeader = useHeaderHeight() + useSafeArea().top + 32;
    const [openHeight] = useState(createOpenHeight);
    return (
        <OpenHeightContext value={openHeight}>
            <SessionList key={props.session.id} {...props} topInset={props.topContentInset ?? roomForHeader} />
        </OpenHeightContext>
    );
});

function SessionList({
    session,
    active: isActive = true,
    topInset,
    handleRef,
    ...surroundings
}: ChatListProps & { topInset: number }) {
    const { id: sessionId, metadata } = session;
    const { topContentInset: coveredTop = 0, bottomContentInset = 0, scrollButtonInset } = surroundings;

    const { messages, hasMoreOlder, isLoadingOlder } = usePacedMessages(sessionId);
    const { window, widen } = useRenderWindow(messages);
    const { items, toggle } = useListItems(session, window, isActive);
    const { listRef, tracker, scrollContext, withHeights, overrideItemLayout, rowsPlaced } = useScrollTracker(
        bottomContentInset,
        topInset + OLDER_ROW_HEIGHT,
        coveredTop,
    );
    const unfold = useCallback(
        ({ id, isOpen, group }: WorkHeader) => {
            tracker.unfolds(isOpen ? id : null);
            toggle(group);
        },
        [tracker, toggle],
    );
    const tellHeight = useOpenHeight(listRef, coveredTop + bottomContentInset);
    useImperativeHandle(handleRef, () => ({ showSent: tracker.sent }), [tracker]);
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
    const shownItems = useKeptPlace(tracker, isActive, items);
    useOverlaySignals(tracker, surroundings);
    const [hasDrawn, setHasDrawn] = useState(false);
    useOpeningTimes(sessionId, items.length - 1, isActive && hasDrawn);
    const [drawDistance] = useDrawAhead(hasDrawn && items.length > 1, drawnAhead);

    const [viewport] = useState(() => new SyntaxViewport());
    const renderItem = useCallback<ListRenderItem<ListItem>>(
        ({ item, target }) => (
            <ListRow
                item={item}
                sessionId={sessionId}
                metadata={metadata}
                viewport={viewport}
                isMeasured={target === 'Measurement'}
                onToggle={unfold}
            />
        ),
        [sessionId, metadata, viewport, unfold],
    );

    return (
        <View
            style={fill}
            onStartShouldSetResponderCapture={() => {
                tracker.touched();
                return false;
            }}
            onLayout={({ nativeEvent: { layout } }) => {
                tracker.resized(layout.height);
                tellHeight(layout.height);
            }}
        >
            <ScrollContext value={scrollContext}>
                <FlashList
                    ref={listRef}
                    testID="transcript"
                    inverted
                    data={withHeights(shownItems)}
                    overrideItemLayout={overrideItemLayout}
                    renderItem={renderItem}
                    keyExtractor={keyOfItem}
                    getItemType={typeOfItem}
                    // A header, because if it were a row, all others would be placed anew when the composer grows.
                    ListHeaderComponent={<View style={{ height: bottomContentInset }} />}
                    ListFooterComponent={
                        <OlderMessagesRow status={status} inset={topInset} onRetry={retry} onLoadMore={loadMore} />
                    }
                    renderScrollComponent={TrackedScrollView}
                    CellRendererComponent={ListCell}
                    drawDistance={drawDistance}
                    maintainVisibleContentPosition={leftToTracker}
                    overrideProps={firstDraw}
                    // Keeps no spare rows, because the list would render them again with every new entry.
                    maxItemsInRecyclePool={0}
                    keyboardShouldPersistTaps="handled"
                    keyboardDismissMode="none"
                    scrollEventThrottle={16}
                    viewabilityConfig={SYNTAX_VIEWABILITY}
                    onViewableItemsChanged={viewport.update}
                    onCommitLayoutEffect={rowsPlaced}
                    onLoad={() => {
                        // At the first interaction the list looks again at the rows that it last saw, and throws if
                        // some of them are gone. So this is done now, while they are all there.
                        listRef.current?.recordInteraction();
                        setHasDrawn(true);
                    }}
                />
            </ScrollContext>
            <ScrollToNewestButton
                tracker={tracker}
                bottom={scrollButtonInset === undefined ? 4 + bottomContentInset : 16 + scrollButtonInset}
            />
        </View>
    );
}

const fill = { flex: 1 };

/**
 * `ScrollTracker` keeps the position instead. After each correction of its own the list would ignore scroll events for
 * a moment, and might return to an old offset.
 */
const leftToTracker = { disabled: true };

/** Each step is as high as a row or two. */
const drawnAhead = { full: 250, step: 50, pauseMs: 80 };

/** The first rows fill the screen at once, instead of coming two by two. */
const firstDraw = { initialDrawBatchSize: 8 };
