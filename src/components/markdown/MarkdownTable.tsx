import { PixelRatio, View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { HorizontalScrollView } from '@/components/kit/HorizontalScrollView';
import { InPortions } from '@/components/kit/InPortions';
import { Text } from '@/components/kit/Text';
import { Typography } from '@/constants/Typography';
import { screenMetrics } from '@/platform/screen/screenMetrics';
import { MarkdownSpans } from './MarkdownSpans';
import type { MarkdownSpan } from './markdownTypes';
import { tableColumnWidths } from './tableColumns';
import { isFromRight } from './textDirection';

/** The transcript's margins, and so much of the next column that one sees it. */
const BESIDE = 52;

/**
 * The head says how many columns there are. Cells that a short row lacks get no view: otherwise a small text could make
 * tens of thousands of views.
 */
export function MarkdownTable(props: { headers: MarkdownSpan[][]; rows: MarkdownSpan[][][]; selectable: boolean }) {
    const { headers, rows, selectable } = props;
    const room = screenMetrics.useWindow().width - BESIDE;
    const widths = tableColumnWidths(headers, rows, PixelRatio.getFontScale(), room);
    const widthFrom = (column: number) => widths.slice(column).reduce((sum, width) => sum + width, 0);
    const total = widthFrom(0);
    const fromRight = isFromRight(headers.flat());
    const renderRow = (cells: MarkdownSpan[][], key: number, isHead: boolean) => (
        <View
            key={key}
            style={[
                styles.row,
                // The room of the cells that a short row lacks. Otherwise a browser would share it out among the others.
                { width: total, paddingEnd: widthFrom(cells.length) },
                (isHead || key < rows.length - 1) && styles.lineBelow,
            ]}
        >
            {widths.slice(0, cells.length).map((width, column) => (
                <View
                    // biome-ignore lint/suspicious/noArrayIndexKey: columns have no identity beside their place
                    key={column}
                    style={[
                        styles.cell,
                        { width },
                        isHead && styles.headCell,
                        column < widths.length - 1 && styles.lineAfter,
                    ]}
                >
                    <Text selectable={selectable} style={[styles.text, isHead && styles.headText]}>
                        <MarkdownSpans spans={cells[column] ?? []} selectable={selectable} />
                    </Text>
                </View>
            ))}
        </View>
    );
    return (
        <View style={[styles.table, fromRight && styles.fromRight]}>
            <HorizontalScrollView style={styles.scroll}>
                <View style={styles.frame}>
                    {renderRow(headers, -1, true)}
                    <InPortions count={rows.length} renderRow={(index) => renderRow(rows[index]!, index, false)} />
                </View>
            </HorizontalScrollView>
        </View>
    );
}

const styles = StyleSheet.create((theme) => ({
    table: { alignSelf: 'flex-start', maxWidth: '100%', marginVertical: 8 },
    fromRight: { alignSelf: 'flex-end', direction: 'rtl' },
    scroll: { flexGrow: 0 },
    // It scrolls with the columns. Around what is in sight it would close a table that goes on beyond the screen.
    frame: { borderWidth: 1, borderRadius: 8, borderColor: theme.colors.divider, overflow: 'hidden' },
    // From rows and cells of its own kind a browser copies lines with tabs, which spreadsheets and editors understand.
    row: { flexDirection: 'row', _web: { display: 'table', tableLayout: 'fixed' } },
    lineBelow: { borderBottomWidth: 1, borderBottomColor: theme.colors.divider },
    // The text has the whole width of its cell. In a narrower box a phone may break what just fits.
    cell: { paddingHorizontal: 12, paddingVertical: 8, _web: { display: 'table-cell', verticalAlign: 'top' } },
    headCell: { backgroundColor: theme.colors.surfaceHigh },
    lineAfter: { borderEndWidth: 1, borderEndColor: theme.colors.divider },
    text: { ...Typography.default(), fontSize: 16, lineHeight: 24, color: theme.colors.text },
    headText: { ...Typography.default('semiBold'), fontWeight: '600' },
}));
