import { FlashList, type FlashListRef, type ListRenderItem, type ViewToken } from '@shopify/flash-list';
import { type ReactNode, useCallback, useMemo, useRef, useState } from 'react';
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
import { useScrollToFile } from './useScrollToFile';

interface Props extends SectionOptions {
    items: readonly DiffListItem[];
    /** The item to scroll to and to mark. */
    scrollToPath?: string;
    header?: ReactNode;
    /** An item with more changed lines starts collapsed, and says how many it has. */
    autoCollapseAbove?: number;
    defaultCollapsed?: boolean;
    emptyText?: string;
    /** The person has opened or closed a file. */
    onToggle?: (path: string, isOpen: boolean) => void;
    onPathsInSight?: (paths: string[]) => void;
}

/** A screen full of headers at once, in place of two after two. */
const firstDraw = { initialDrawBatchSize: 20 };
/** A few headers at a time, after a pause for the first tap. The list draws twice as far below while it stands at its top. */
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
    // Before it is laid out, the list does not know where an item will stand.
    const [isLaidOut, setIsLaidOut] = useState(false);
    const [drawDistance, drawAllAhead] = useDrawAhead(isLaidOut, drawnAhead);
    const { hold, release } = useScrollToFile(list, isLaidOut ? scrollToPath : undefined, items);
    const setCollapsed = useCallback(
        (path: string, collapsed: boolean) => {
            release();
            setOverrides((old) => new Map(old).set(path, collapsed));
            onToggle?.(path, !collapsed);
        },
        [release, onToggle],
    );
    const onViewable = useCallback(
        (report: { viewableItems: ViewToken<DiffListItem>[] }) => {
            viewport.update(report);
            onPathsInSight?.(report.viewableItems.flatMap(({ item }) => item?.path ?? []));
        },
        [viewport, onPathsInSight],
    );
    const options = useMemo(
        () => ({ showLineNumbers, wrap, split, fontSize, onExpandContext, onRequestContent }),
        [showLineNumbers, wrap, split, fontSize, onExpandContext, onRequestContent],
    );
    // Kept while the items change, so that only those that differ are drawn again.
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
        // Only then has the scroll view grown too.
        if (points) whenMounted(() => list.current?.scrollToOffset({ offset, skipFirstItemOffset: false }));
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
                    onScroll={movement.tell}
                    onScrollBeginDrag={drawAllAhead}
                    onCommitLayoutEffect={() => {
                        movement.tell();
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
