import { FlashList, type FlashListRef, type ListRenderItem, type ViewToken } from '@shopify/flash-list';
import { type ReactNode, useCallback, useEffect, useMemo, useRef, useState } from 'react';
import { View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { DiffSyntaxCell } from '@/components/diff/colouring/DiffSyntaxCell';
import { ListMovement, RowWindow } from '@/components/diff/rows/rowWindow';
import { ListCell } from '@/components/kit/list/ListCell';
import { ListScrollView } from '@/components/kit/list/ListScrollView';
import { useDrawAhead } from '@/components/kit/list/useDrawAhead';
import { SYNTAX_VIEWABILITY, SyntaxViewport } from '@/diff/colouring/SyntaxViewport';
import { useSafeArea } from '@/platform/screen/safeArea';
import { whenMounted } from '@/platform/screen/whenMounted';
import type { DiffListItem } from '@/sync/files/changes/diffListItem';
import { t } from '@/text/t';
import { FileSection } from './FileSection';
import { ChangesMessage } from './notices';
import type { SectionOptions } from './SectionBody';
import { useKeptPlace } from './useKeptPlace';
import { useScrollToFile } from './useScrollToFile';

interface Props extends SectionOptions {
    items: readonly DiffListItem[];
    /** The path of the file to scroll to and to mark. */
    scrollToPath?: string;
    header?: ReactNode;
    /** A file with more changed lines than this starts collapsed, and says how many it has. */
    autoCollapseAbove?: number;
    defaultCollapsed?: boolean;
    emptyText?: string;
    /** Called when the user has opened or closed a file. */
    onToggle?: (path: string, isOpen: boolean) => void;
    onPathsInSight?: (paths: string[]) => void;
}

/** The first render draws a screen full of headers at once, in place of one pair of headers after the other. */
const firstDraw = { initialDrawBatchSize: 20 };
/**
 * More headers are drawn in advance: a few at a time, and only after a pause in which the user may tap for the first
 * time. While the list is at its top, it draws twice as far below.
 */
const drawnAhead = { full: 800, step: 100, pauseMs: 100, firstPauseMs: 600, isPatient: true };
const keyOf = ({ key, path }: DiffListItem) => key ?? path;

/** Changed files one under the other, each with a diff that opens and closes. */
export function DiffFilesList(props: Props) {
    const { items, scrollToPath, header, autoCollapseAbove = 2_000, defaultCollapsed = false } = props;
    const { emptyText = t('diff.noChanges'), onToggle, onPathsInSight } = props;
    const { showLineNumbers, wrap, split, fontSize, onExpandContext, onRequestContent } = props;
    const list = useRef<FlashListRef<DiffListItem>>(null);
    const [viewport] = useState(() => new SyntaxViewport());
    const [movement] = useState(() => new ListMovement());
    const [overrides, setOverrides] = useState<ReadonlyMap<string, boolean>>(new Map());
    // Before its first layout, the list does not know where an item will be.
    const [isLaidOut, setIsLaidOut] = useState(false);
    const [drawDistance, drawAllAhead] = useDrawAhead(isLaidOut, drawnAhead);
    const { hold, release: releaseFile } = useScrollToFile(list, isLaidOut ? scrollToPath : undefined, items);
    const { scrolled, laidOut, release: releasePlace } = useKeptPlace(list, keyOf);
    const release = useCallback(() => {
        releaseFile();
        releasePlace();
    }, [releaseFile, releasePlace]);
    const setCollapsed = useCallback(
        (path: string, collapsed: boolean) => {
            release();
            setOverrides((old) => new Map(old).set(path, collapsed));
            onToggle?.(path, !collapsed);
        },
        [release, onToggle],
    );
    const inSight = useRef<readonly ViewToken<DiffListItem>[]>([]);
    const onViewable = useCallback(
        (report: { viewableItems: ViewToken<DiffListItem>[] }) => {
            inSight.current = report.viewableItems;
            viewport.update(report);
            onPathsInSight?.(report.viewableItems.flatMap(({ item }) => item?.path ?? []));
        },
        [viewport, onPathsInSight],
    );
    useEffect(() => {
        // The list tells which places are in sight, but not when another file takes one of them.
        const isOther = ({ index, key }: ViewToken<DiffListItem>) => {
            const item = items[index ?? -1];
            return !item || keyOf(item) !== key;
        };
        if (inSight.current.some(isOther)) list.current?.recomputeViewableItems();
    }, [items]);
    const options = useMemo(
        () => ({ showLineNumbers, wrap, split, fontSize, onExpandContext, onRequestContent }),
        [showLineNumbers, wrap, split, fontSize, onExpandContext, onRequestContent],
    );
    // The same function while the items change, so that only items that differ render again.
    const renderItem = useCallback<ListRenderItem<DiffListItem>>(
        ({ item, target }) => {
            const isLarge = item.additions + item.deletions > autoCollapseAbove;
            const collapsed = overrides.get(item.path) ?? (defaultCollapsed || isLarge);
            return (
                <DiffSyntaxCell viewport={viewport} itemKey={keyOf(item)} enabled={target !== 'Measurement'}>
                    <FileSection
                        item={item}
                        collapsed={collapsed}
                        showSizeHint={collapsed && isLarge}
                        isMarked={item.path === scrollToPath}
                        onCollapse={setCollapsed}
                        {...options}
                    />
                </DiffSyntaxCell>
            );
        },
        [autoCollapseAbove, overrides, defaultCollapsed, viewport, scrollToPath, setCollapsed, options],
    );
    const follow = () => {
        const points = movement.takeShift();
        const offset = points && (list.current?.getAbsoluteLastScrollOffset() ?? 0) + points;
        // Scrolls after mounting, since only then the scroll view has grown too.
        const to = { offset, animated: false, skipFirstItemOffset: false };
        if (points) whenMounted(() => list.current?.scrollToOffset(to));
    };
    const { bottom } = useSafeArea();

    if (items.length === 0) {
        return (
            <View style={styles.list}>
                {header}
                <ChangesMessage message={emptyText} />
            </View>
        );
    }
    return (
        <View style={styles.list} onTouchStart={release} {...{ onWheel: release }}>
            <RowWindow value={movement}>
                <FlashList
                    ref={list}
                    testID="changes-list"
                    data={items}
                    keyExtractor={keyOf}
                    renderItem={renderItem}
                    ListHeaderComponent={<View>{header}</View>}
                    ListFooterComponent={<View style={{ height: bottom + 32 }} />}
                    CellRendererComponent={ListCell}
                    renderScrollComponent={ListScrollView}
                    overrideProps={firstDraw}
                    drawDistance={drawDistance}
                    viewabilityConfig={SYNTAX_VIEWABILITY}
                    onViewableItemsChanged={onViewable}
                    onLoad={() => setIsLaidOut(true)}
                    onScroll={({ nativeEvent }) => {
                        movement.tell();
                        scrolled(nativeEvent);
                    }}
                    onScrollBeginDrag={drawAllAhead}
                    onCommitLayoutEffect={() => {
                        movement.tell();
                        laidOut();
                        hold();
                        follow();
                    }}
                />
            </RowWindow>
        </View>
    );
}

const styles = StyleSheet.create((theme) => ({
    list: { flex: 1, backgroundColor: theme.colors.surface },
}));
