import type { ReactElement } from 'react';
import { FlatList } from 'react-native';
import type { NewSessionPickerItem } from './pickerItems';

interface Props {
    items: readonly NewSessionPickerItem[];
    renderRow: (item: NewSessionPickerItem, index: number) => ReactElement;
    header?: ReactElement;
    footer?: ReactElement | null;
    /** By default five rows, as many as an agent has modes, and half of another one, which tells that there are more. */
    maxHeight?: number;
}

/** A computer may name any number of folders or models: only those near the popup's window are drawn. */
export function PickerList({ items, renderRow, header, footer, maxHeight = 240 }: Props) {
    return (
        <FlatList
            data={items}
            keyExtractor={({ key }) => key}
            renderItem={({ item, index }) => renderRow(item, index)}
            ListHeaderComponent={header}
            ListFooterComponent={footer}
            keyboardShouldPersistTaps="handled"
            style={{ flexGrow: 0, flexShrink: 1, maxHeight }}
        />
    );
}
