import { FlashList, type FlashListRef, type ListRenderItem } from '@shopify/flash-list';
import { type ReactElement, type ReactNode, type Ref, useImperativeHandle, useState } from 'react';
import { View } from 'react-native';
import { useUnistyles } from 'react-native-unistyles';
import { layout } from '@/components/kit/dimensions/layout';
import { ListCell } from '@/components/kit/list/ListCell';
import { ListScrollView } from '@/components/kit/list/ListScrollView';
import { keepEntries } from '@/utils/values/keepEntries';
import { HomeListHeader } from './HomeListHeader';
import { ReturnedAtProvider } from './rows/returnedAt';
import { useHomePlace } from './useHomePlace';

/** What every layout of the home is given for the bars that lie over it. */
export interface HomeListInsets {
    topContentInset?: number;
    bottomContentInset?: number;
}

interface HomeListProps<Row> extends HomeListInsets {
    ref?: Ref<FlashListRef<Row>>;
    /** May be built anew each time: a row that says the same as before does not draw again. */
    rows: Row[];
    /** The same function at every render, or every row draws again. */
    renderRow: ListRenderItem<Row>;
    keyOf: (row: Row) => string;
    /** Rows of one type take over each other's views. */
    typeOf: (row: Row) => string;
    /** Between the banners and the rows. */
    header?: ReactNode;
    footer?: ReactElement | null;
}

/** A layout of the home: banners, then rows, of which only those near the screen exist. */
export function HomeList<Row>(props: HomeListProps<Row>) {
    const {
        ref,
        rows,
        renderRow,
        keyOf,
        typeOf,
        header,
        footer,
        topContentInset = 0,
        bottomContentInset = 128,
    } = props;
    const { insets } = useUnistyles().rt;
    const [keep] = useState(() => createKeeper(keyOf));
    const place = useHomePlace(rows, keyOf);
    useImperativeHandle(ref, () => place.list.current as FlashListRef<Row>, [place.list]);
    return (
        <ReturnedAtProvider>
            <FlashList
                ref={place.list}
                {...place.start}
                data={keep(rows)}
                renderItem={renderRow}
                keyExtractor={keyOf}
                getItemType={typeOf}
                CellRendererComponent={ListCell}
                renderScrollComponent={ListScrollView}
                ListHeaderComponent={
                    <View>
                        <HomeListHeader style={aboveRows} />
                        {header}
                    </View>
                }
                ListFooterComponent={footer}
                // A session that moves up does not take the view along.
                maintainVisibleContentPosition={{ disabled: true }}
                keyboardShouldPersistTaps="handled"
                scrollEventThrottle={16}
                drawDistance={250}
                overrideProps={firstDraw}
                contentContainerStyle={{
                    ...column,
                    paddingTop: topContentInset,
                    paddingBottom: insets.bottom + bottomContentInset,
                }}
            />
        </ReturnedAtProvider>
    );
}

const aboveRows = { paddingBottom: 8 };

/** A screen full of rows at once, in place of two after two. */
const firstDraw = { initialDrawBatchSize: 12 };

const column = { width: '100%', maxWidth: layout.maxWidth, alignSelf: 'center' } as const;

function createKeeper<Row>(keyOf: (row: Row) => string) {
    let kept: Row[] = [];
    return (rows: Row[]) => {
        kept = keepEntries(kept, rows, keyOf);
        return kept;
    };
}
