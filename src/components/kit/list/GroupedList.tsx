import { FlashList } from '@shopify/flash-list';
import type { ReactElement, ReactNode } from 'react';
import { View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { type ItemGroupProps, ItemGroupSlice } from './ItemGroup';
import { ListCell } from './ListCell';
import { ListScrollView } from './ListScrollView';

export interface RowGroup<Entry> {
    title?: string;
    entries: readonly Entry[];
}

interface GroupedListProps<Entry> extends Pick<ItemGroupProps, 'titleStyle'> {
    /** A group without entries is left out. */
    groups: readonly RowGroup<Entry>[];
    /** Unique in the whole list. */
    keyOf: (entry: Entry) => string;
    renderRow: (entry: Entry, showDivider: boolean) => ReactNode;
    header?: ReactElement;
    footer?: ReactElement;
}

/** Keeps the list from holding its rows in place when one is added in front: the new row should come into view. */
const FROM_THE_TOP = { disabled: true };

/** A page of groups like `ItemList`, of which only the rows near the screen exist. */
export function GroupedList<Entry>({ groups, keyOf, renderRow, header, footer, titleStyle }: GroupedListProps<Entry>) {
    const rows = groups.flatMap(({ title, entries }) =>
        entries.map((entry, at) => ({ entry, title, isFirst: at === 0, isLast: at === entries.length - 1 })),
    );
    return (
        <View style={styles.page}>
            <FlashList
                data={rows}
                keyExtractor={({ entry }) => keyOf(entry)}
                getItemType={({ isFirst }) => (isFirst ? 'first' : 'further')}
                renderItem={({ item: { entry, ...place } }) => (
                    <ItemGroupSlice {...place} titleStyle={titleStyle}>
                        {renderRow(entry, !place.isLast)}
                    </ItemGroupSlice>
                )}
                ListHeaderComponent={header}
                ListFooterComponent={<View style={styles.end}>{footer}</View>}
                CellRendererComponent={ListCell}
                renderScrollComponent={ListScrollView}
                maintainVisibleContentPosition={FROM_THE_TOP}
                keyboardShouldPersistTaps="handled"
            />
        </View>
    );
}

const styles = StyleSheet.create((theme, rt) => ({
    page: { flex: 1, backgroundColor: theme.colors.groupped.background },
    end: { paddingBottom: 16 + rt.insets.bottom },
}));
