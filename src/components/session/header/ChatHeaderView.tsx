/*
 * Lays out the bar at the top of a chat: an optional back button, one or two lines of text, and an
 * optional slot at the right. It keeps no state; the props decide which parts appear, and hooks
 * supply the height, the left inset and the safe area. The text is built once and then placed
 * either in a pressable bubble or in a plain view, so both forms look alike.
 */
import type { ReactNode } from 'react';
import { Pressable, View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { BubblePressable } from '@/components/kit/buttons/BubblePressable';
import { touchMargin } from '@/components/kit/buttons/touchMargin';
import { layout } from '@/components/kit/dimensions/layout';
import { useHeaderHeight } from '@/components/kit/dimensions/useLayoutDimensions';
import { useHeaderInset } from '@/components/kit/header/headerInset';
import { Icon } from '@/components/kit/Icon';
import { Text } from '@/components/kit/Text';
import { Typography } from '@/constants/Typography';
import { useSafeArea } from '@/platform/screen/safeArea';
import { t } from '@/text/t';
import { GitLineChanges } from '../GitLineChanges';
import type { GitLineChangeCounts } from '../lineChanges';

interface ChatHeaderViewProps {
    title: string;
    /** Also used as the title if that is empty. */
    subtitle?: string;
    /**
     * Null and undefined both mean that there are no counts. Counts alone are enough to bring up
     * the second line, even without a subtitle.
     */
    gitChanges?: GitLineChangeCounts | null;
    rightSlot?: ReactNode;
    /**
     * Without it the text stands in a plain view that takes no presses and has no button role.
     */
    onTitlePress?: () => void;
    /**
     * Without it the button is left out altogether, and the text moves left into its place.
     */
    onBackPress?: () => void;
    /** Gives the bar a background, for a transcript that scrolls behind it. */
    backdropVisible?: boolean;
}

const MARGIN = 16;
/** The bar has a fixed height, so its two lines grow with the system's font size only as far as they fit. */
const LARGEST_LETTERS = 1.3;

export function ChatHeaderView(props: ChatHeaderViewProps) {
    const { title, subtitle, gitChanges = null, rightSlot, onTitlePress, onBackPress, backdropVisible = false } = props;
    // These two depend on hooks, so they are laid over the static row style at render. With a
    // header inset of 20, the content starts at 16 + 20 = 36.
    const row = { height: useHeaderHeight(), paddingLeft: MARGIN + useHeaderInset() };
    // Pads the outer bar, not the row, so the background reaches the top of the screen while the
    // row keeps its whole height below the safe area.
    const paddingTop = useSafeArea().top;
    const lines = (
        <>
            <Text role="heading" numberOfLines={1} maxFontSizeMultiplier={LARGEST_LETTERS} style={styles.title}>
                {title || subtitle}
            </Text>
            {subtitle || gitChanges ? (
                <View style={styles.secondLine}>
                    {subtitle ? (
                        <Text numberOfLines={1} maxFontSizeMultiplier={LARGEST_LETTERS} style={styles.subtitle}>
                            {subtitle}
                        </Text>
                    ) : null}
                    <GitLineChanges changes={gitChanges} />
                </View>
            ) : null}
        </>
    );
    // The backdrop style comes after the bar's own, so its background wins. With neither text nor
    // counts the plain view stays, empty, since its flex is what pushes the right slot to the
    // edge.
    return (
        <View style={[styles.bar, backdropVisible && styles.overContent, { paddingTop }]}>
            <View style={[styles.row, row]}>
                {onBackPress ? (
                    <Pressable
                        role="button"
                        aria-label={t('common.back')}
                        hitSlop={10}
                        style={({ pressed }) => [styles.back, pressed && styles.pressed]}
                        onPress={onBackPress}
                    >
                        <Icon name="arrow-back" size={24} style={styles.tint} />
                    </Pressable>
                ) : null}
                {onTitlePress ? (
                    <BubblePressable role="button" bubbleScale={1.012} style={styles.lines} onPress={onTitlePress}>
                        {lines}
                    </BubblePressable>
                ) : (
                    <View style={styles.lines}>{title || subtitle || gitChanges ? lines : null}</View>
                )}
                {rightSlot ? <View style={styles.right}>{rightSlot}</View> : null}
            </View>
        </View>
    );
}

/**
 * A minimum width of 0 lets a long title be cut off instead of pushing out the right slot, and the
 * shrinking subtitle leaves the line counts their room. The two line heights add up to 37, or
 * about 48 with letters at 1.3 times their size.
 */
const styles = StyleSheet.create((theme) => ({
    bar: { alignItems: 'center', backgroundColor: theme.colors.header.background },
    overContent: { backgroundColor: theme.colors.surfaceHigh },
    row: {
        flexDirection: 'row',
        alignItems: 'center',
        gap: 8,
        width: '100%',
        maxWidth: layout.headerMaxWidth,
        paddingRight: MARGIN,
    },
    back: { width: 48, height: 48, alignItems: 'center', justifyContent: 'center', ...touchMargin(10) },
    pressed: { opacity: 0.68, transform: [{ scale: 0.97 }] },
    tint: { color: theme.colors.header.tint },
    lines: { flex: 1, minWidth: 0, alignSelf: 'stretch', justifyContent: 'center' },
    title: { ...Typography.default('semiBold'), fontSize: 16, lineHeight: 21, color: theme.colors.header.tint },
    secondLine: { flexDirection: 'row', alignItems: 'center', gap: 6 },
    subtitle: { flexShrink: 1, fontSize: 12, lineHeight: 16, color: theme.colors.textSecondary },
    right: {
        flexDirection: 'row',
        alignItems: 'center',
        justifyContent: 'center',
        gap: 6,
        minWidth: 48,
        minHeight: 48,
    },
}));
