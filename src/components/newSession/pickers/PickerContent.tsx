/*
 * Shows rows of which one is marked as chosen, and reports a press by the row's key. The search
 * text is its only state: it narrows `items` by label, while the fixed rows stay in the list's
 * header. The chosen key belongs to the parent, so a press marks nothing until the parent passes a
 * new `selectedKey`.
 */
import { useState } from 'react';
import { PickerList } from './PickerList';
import type { NewSessionPickerItem } from './pickerItems';
import { PickerDivider, PickerField, PickerHeading, PickerNote, PickerRow } from './pickerParts';
import { ROWS_WITHOUT_SEARCH } from './popupPlacement';

export interface PickerContentProps {
    /** Shown first, whatever is searched for. */
    fixedItems?: readonly NewSessionPickerItem[];
    /**
     * Items of one section must stand together, because a heading is drawn wherever the section
     * differs from that of the row before.
     */
    items: readonly NewSessionPickerItem[];
    selectedKey: string | null | undefined;
    onSelect: (key: string) => void;
    searchPlaceholder?: string;
    searchEnabled?: boolean;
}

/** A list of items, one of which is chosen. */
export function PickerContent(props: PickerContentProps) {
    const {
        fixedItems = [],
        items,
        selectedKey,
        onSelect,
        searchPlaceholder = 'search...',
        searchEnabled = true,
    } = props;
    const [query, setQuery] = useState('');
    // Fixed rows count towards the limit although the search does not filter them.
    const searches = searchEnabled && fixedItems.length + items.length > ROWS_WITHOUT_SEARCH;
    // Without a search field the query is ignored, so text left from a longer list cannot hide
    // rows. An empty string is part of any label, so all items are then found.
    const wanted = searches ? query.toLowerCase() : '';
    const found = items.filter(({ label }) => label.toLowerCase().includes(wanted));

    const row = ({ key, label, subtitle, isPath, dimmed }: NewSessionPickerItem) => (
        <PickerRow
            key={key}
            role="radio"
            aria-checked={key === selectedKey}
            icon={key === selectedKey ? 'checkmark-circle' : 'ellipse-outline'}
            isMarked={key === selectedKey}
            {...{ label, subtitle, isPath, dimmed }}
            onPress={() => onSelect(key)}
        />
    );
    // Headings compare neighbours in `found`, not in `items`. If the search drops the first item
    // of a section, the next one found still gets the heading.
    return (
        <>
            {searches ? (
                <PickerField icon="search" placeholder={searchPlaceholder} value={query} onChangeText={setQuery} />
            ) : null}
            <PickerList
                items={found}
                header={
                    <>
                        {fixedItems.map(row)}
                        {fixedItems.length > 0 && found.length > 0 ? <PickerDivider /> : null}
                    </>
                }
                renderRow={(item, at) => (
                    <>
                        {item.section && item.section !== found[at - 1]?.section ? (
                            <PickerHeading text={item.section} />
                        ) : null}
                        {row(item)}
                    </>
                )}
                footer={wanted && found.length === 0 ? <PickerNote text="no results" /> : null}
            />
        </>
    );
}
