/*
 * Draws rows as a rounded card, with a title above and a note below. `ItemGroup` takes all rows at
 * once and passes them through `markDividers`, which overrides the `showDivider` of each element
 * it can reach. `ItemGroupSlice` draws one piece of such a card and leaves the dividers of its
 * children to the caller. Both use `GroupTitle` and the same styles, so that slices stacked in
 * order look like one group.
 */
import { Children, cloneElement, Fragment, isValidElement, memo, type ReactNode } from 'react';
import { type StyleProp, type TextStyle, View, type ViewStyle } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { layout } from '../dimensions/layout';
import { Text } from '../Text';

export interface ItemGroupProps {
    /**
     * A text is drawn as a heading in `titleStyle`. Any other node is drawn as it is, without that
     * style.
     */
    title?: ReactNode;
    /** A note under the card. */
    footer?: string;
    children?: ReactNode;
    style?: StyleProp<ViewStyle>;
    headerStyle?: StyleProp<ViewStyle>;
    titleStyle?: StyleProp<TextStyle>;
    containerStyle?: StyleProp<ViewStyle>;
    footerStyle?: StyleProp<ViewStyle>;
    footerTextStyle?: StyleProp<TextStyle>;
}

/** A card of rows. */
export const ItemGroup = memo(({ title, footer, children, ...rest }: ItemGroupProps) => (
    <View style={[styles.wrapper, rest.style]}>
        <View style={styles.column}>
            <GroupTitle title={title} headerStyle={rest.headerStyle} titleStyle={rest.titleStyle} />
            <View style={[styles.card, rest.containerStyle]}>{markDividers(children)}</View>
            {footer ? (
                <View style={[styles.footer, rest.footerStyle]}>
                    <Text style={[styles.footerText, rest.footerTextStyle]}>{footer}</Text>
                </View>
            ) : null}
        </View>
    </View>
));

/** Every row but the last has a divider, unless the row itself wants none. */
function markDividers(children: ReactNode): ReactNode {
    // `toArray` drops null, undefined and booleans, so a row left out by a condition is not taken
    // for the last one: of `[a, false, b, null]` only a and b remain, and b ends the card.
    const rows = Children.toArray(children);
    return rows.map((row, index) => {
        // A fragment is not opened up: the rows inside keep their own dividers, and it counts as
        // one row when the last is sought.
        if (!isValidElement<{ showDivider?: boolean }>(row) || row.type === Fragment) return row;
        const isLast = index === rows.length - 1;
        // Three plain rows get true, true and false. The last row loses its divider even if it
        // asks for one.
        return cloneElement(row, { showDivider: !isLast && row.props.showDivider !== false });
    });
}

/**
 * A group's only row is both first and last, and so gets a closed card with all its corners.
 */
type RowPlace = { isFirst: boolean; isLast: boolean } & Pick<ItemGroupProps, 'titleStyle'>;

/** One row's share of a group, for lists that are too long to draw whole. The first one carries the title. */
export function ItemGroupSlice({
    title,
    titleStyle,
    isFirst,
    isLast,
    children,
}: RowPlace & { title?: string; children: ReactNode }) {
    return (
        <View style={styles.wrapper}>
            <View style={styles.column}>
                {isFirst ? <GroupTitle title={title} titleStyle={titleStyle} /> : null}
                <View style={[styles.card, !isFirst && styles.openTop, !isLast && styles.openBottom]}>{children}</View>
            </View>
        </View>
    );
}

function GroupTitle({ title, headerStyle, titleStyle }: Pick<ItemGroupProps, 'title' | 'headerStyle' | 'titleStyle'>) {
    // Without a title the empty view stays, because its padding keeps the card 16 points from what
    // is above.
    return (
        <View style={[title ? styles.header : styles.gap, headerStyle]}>
            {typeof title === 'string' && title ? (
                <Text role="heading" style={[styles.title, titleStyle]}>
                    {title}
                </Text>
            ) : (
                title
            )}
        </View>
    );
}

/**
 * Neither `wrapper`, `column` nor `card` has a vertical margin or padding, so slices meet without
 * a gap. `openTop` and `openBottom` then take away the borders and corners where they touch.
 */
const styles = StyleSheet.create((theme) => ({
    wrapper: { alignItems: 'center' },
    column: { width: '100%', maxWidth: layout.maxWidth, paddingHorizontal: 4 },
    header: { paddingTop: 16, paddingBottom: 8, paddingHorizontal: 24 },
    gap: { paddingTop: 16 },
    title: {
        fontSize: 14,
        lineHeight: 20,
        letterSpacing: 0.1,
        fontWeight: '500',
        textTransform: 'uppercase',
        color: theme.colors.groupped.sectionTitle,
    },
    card: {
        overflow: 'hidden',
        marginHorizontal: 12,
        borderRadius: 14,
        borderWidth: StyleSheet.hairlineWidth,
        borderColor: theme.colors.divider,
        backgroundColor: theme.colors.surface,
    },
    openTop: { borderTopWidth: 0, borderTopLeftRadius: 0, borderTopRightRadius: 0 },
    openBottom: { borderBottomWidth: 0, borderBottomLeftRadius: 0, borderBottomRightRadius: 0 },
    footer: { paddingTop: 8, paddingBottom: 16, paddingHorizontal: 24 },
    footerText: { fontSize: 14, lineHeight: 20, letterSpacing: 0, color: theme.colors.groupped.sectionTitle },
}));
