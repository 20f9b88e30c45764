import { memo, type ReactNode } from 'react';
import { type StyleProp, type TextStyle, View, type ViewStyle } from 'react-native';
import { StyleSheet, useUnistyles } from 'react-native-unistyles';
import { rowAtWork } from '@/platform/screen/rowAtWork';
import { t } from '@/text/t';
import { BubblePressable } from '../buttons/BubblePressable';
import { Icon } from '../Icon';
import { Spinner } from '../Spinner';
import { hasLargeLetters, scaledLines } from '../scaledLines';
import { Text } from '../Text';
import type { CopyableRow } from './copyOnHold';
import { useCopyOnHold } from './useCopyOnHold';

export interface ItemProps extends CopyableRow {
    /** By default 1 with a subtitle, and otherwise 2. */
    titleLines?: number;
    detailLines?: number;
    /** With 0 or less the subtitle gets as many lines as it takes. */
    subtitleLines?: number;
    icon?: ReactNode;
    /** Takes the place of the icon. */
    leftElement?: ReactNode;
    /** Takes the place of the detail and the chevron. */
    rightElement?: ReactNode;
    onPress?: () => void;
    onLongPress?: () => void;
    disabled?: boolean;
    /** Shows a spinner and takes no presses. */
    loading?: boolean;
    destructive?: boolean;
    /** Makes the row one of several choices, for a screen reader. */
    checked?: boolean;
    /** For a row that opens a list under itself. */
    expanded?: boolean;
    showChevron?: boolean;
    /** Set by the group around the row. */
    showDivider?: boolean;
    style?: StyleProp<ViewStyle>;
    titleStyle?: StyleProp<TextStyle>;
    subtitleStyle?: StyleProp<TextStyle>;
    detailStyle?: StyleProp<TextStyle>;
    pressableStyle?: StyleProp<ViewStyle>;
}

/** A row of a settings-like page. Without an action it only shows, and gives no feedback to a touch. */
export const Item = memo((props: ItemProps) => {
    const { onPress, onLongPress, copy, disabled = false, loading = false, pressableStyle } = props;
    const { theme } = useUnistyles();
    const { startHold, endHold, copyNow } = useCopyOnHold(props);
    const dimmed = disabled && styles.disabled;
    if (!onPress && !onLongPress && !copy) {
        return (
            <View style={[dimmed, pressableStyle]}>
                <ItemContent {...props} />
            </View>
        );
    }
    const copiesOnHold = Boolean(copy) && !onPress;
    return (
        <BubblePressable
            role={props.checked === undefined ? 'button' : 'radio'}
            aria-checked={props.checked}
            aria-expanded={props.expanded}
            {...rowAtWork(loading, t('common.loading'))}
            bubbleScale={1.012}
            disabled={disabled || loading}
            style={[styles.pressable, dimmed, pressableStyle]}
            android_ripple={{ color: theme.colors.surfaceRipple, borderless: false, foreground: true }}
            onPress={onPress}
            onLongPress={onLongPress}
            onPressIn={copiesOnHold ? startHold : undefined}
            onPressOut={copiesOnHold ? endHold : undefined}
            // With a screen reader nobody can rest a finger on the row, so copying is also offered as an action.
            accessibilityActions={copiesOnHold ? [{ name: 'copy', label: t('common.copy') }] : undefined}
            onAccessibilityAction={copiesOnHold ? copyNow : undefined}
        >
            <ItemContent {...props} isInteractive />
        </BubblePressable>
    );
});

function ItemContent({ isInteractive = false, ...props }: ItemProps & { isInteractive?: boolean }) {
    const { title, subtitle, detail, rightElement, showChevron = true, showDivider = true } = props;
    const left = props.leftElement ?? props.icon;
    const hasChevron = isInteractive && showChevron && !rightElement;
    const beforeChevron = hasChevron && styles.beforeChevron;
    const isStacked = hasLargeLetters();
    const detailText =
        detail && !rightElement ? (
            <Text
                numberOfLines={scaledLines(props.detailLines ?? 1)}
                style={[styles.detail, isStacked ? styles.stacked : beforeChevron, props.detailStyle]}
            >
                {detail}
            </Text>
        ) : null;
    // A row that opens its choices shows the chosen one beside its title.
    const hasWordsBeside = !isStacked && (detailText !== null || props.expanded !== undefined);
    return (
        <>
            <View style={[styles.content, props.style]}>
                {left ? <View style={styles.left}>{left}</View> : null}
                <View
                    style={hasWordsBeside && isShort(title) && isShort(subtitle) ? styles.shortMiddle : styles.middle}
                >
                    <Text
                        numberOfLines={scaledLines(props.titleLines ?? (subtitle ? 1 : 2))}
                        style={[styles.title, props.destructive && styles.destructive, props.titleStyle]}
                    >
                        {title}
                    </Text>
                    {subtitle ? (
                        <Text
                            numberOfLines={subtitleLineLimit(subtitle, props.subtitleLines)}
                            style={[styles.subtitle, props.subtitleStyle]}
                        >
                            {subtitle}
                        </Text>
                    ) : null}
                    {isStacked ? detailText : null}
                </View>
                <View style={styles.right}>
                    {isStacked ? null : detailText}
                    {props.loading ? (
                        <View style={beforeChevron}>
                            <Spinner label={isInteractive ? null : undefined} />
                        </View>
                    ) : null}
                    {rightElement}
                    {hasChevron ? <Icon name="chevron-forward" size={24} style={styles.chevron} /> : null}
                </View>
            </View>
            {showDivider ? <View style={styles.divider} /> : null}
        </>
    );
}

/** Whether the text is narrower than the share of the row that a title keeps in any case. */
const isShort = (text: ReactNode) => !text || (typeof text === 'string' && text.length <= 16);

/** A subtitle that has line breaks of its own is shown whole. */
function subtitleLineLimit(subtitle: ReactNode, limit?: number): number | undefined {
    if (limit !== undefined) return limit > 0 ? scaledLines(limit) : undefined;
    return typeof subtitle === 'string' && subtitle.includes('\n') ? undefined : scaledLines(2);
}

const styles = StyleSheet.create((theme) => ({
    pressable: {
        backgroundColor: 'transparent',
        // The focus ring lies inside the row, because the card would cut it off outside. Its corners match the card's.
        _web: { outlineOffset: -2, borderRadius: 14 },
    },
    disabled: { opacity: 0.5 },
    content: { flexDirection: 'row', alignItems: 'center', minHeight: 56, padding: 16 },
    left: { width: 32, height: 32, marginRight: 12, alignItems: 'center', justifyContent: 'center' },
    // A long detail is cut before it pushes the title out.
    middle: { flex: 1, minWidth: '40%', justifyContent: 'center' },
    shortMiddle: { flexGrow: 1, maxWidth: '100%', justifyContent: 'center' },
    right: { flexShrink: 1, flexDirection: 'row', alignItems: 'center', marginLeft: 8 },
    title: { fontSize: 16, lineHeight: 24, letterSpacing: 0.15, color: theme.colors.text },
    destructive: { color: theme.colors.textDestructive },
    subtitle: { fontSize: 14, lineHeight: 20, letterSpacing: 0.1, color: theme.colors.textSecondary },
    detail: {
        flexShrink: 1,
        fontSize: 17,
        letterSpacing: -0.41,
        textAlign: 'right',
        color: theme.colors.textSecondary,
    },
    stacked: { textAlign: 'left' },
    beforeChevron: { marginRight: 6 },
    chevron: { marginLeft: 4, color: theme.colors.groupped.chevron },
    // Takes no room and shows nothing: the rows' own spacing keeps them apart.
    divider: { height: 0, backgroundColor: theme.colors.glass.divider },
}));
