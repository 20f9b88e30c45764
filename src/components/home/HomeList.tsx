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

/** The space that each layout of the home keeps free for the bars that lie over it. */
export interface HomeListInsets {
    topContentInset?: number;
    bottomContentInset?: number;
}

interface HomeListProps<Row> extends HomeListInsets {
    ref?: Ref<FlashListRef<Row>>;
    /** This may be a new array each time: a row that says the same as before does not render again. */
    rows: Row[];
    /** This has to be the same function at every render, or every row renders again. */
    renderRow: ListRenderItem<Row>;
    keyOf: (row: Row) => string;
    /** Rows of the same type reuse each other's views. */
    typeOf: (row: Row) => string;
    /** Shown between the banners and the rows. */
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
                // The list does not scroll along with a session that moves up.
                maintainVisibleContentPosition={{ disabled: true }}
                keyboardShouldPersistTaps="handled"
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

/** The first render draws a screen full of rows at once, in place of one pair of rows after the other. */
const firstDraw = { initialDrawBatchSize: 12 };

const column = { width: '100%', maxWidth: layout.maxWidth, alignSelf: 'center' } as const;

function createKeeper<Row>(keyOf: (row: Row) => string) {
    let kept: Row[] = [];
    return (rows: Row[]) => {
        kept = keepEntries(kept, rows, keyOf);
        return kept;
    };
}
