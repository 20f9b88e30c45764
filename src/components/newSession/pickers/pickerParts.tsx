/*
 * Draws the building blocks of a picker: pressable rows, a text field with an icon, headings,
 * notes and dividers. They hold no choice of their own; what to show and what a press does come in
 * through props. A row remembers only when it was mounted, to tell a real press from one that was
 * meant for the control beneath it. Rows send their texts through one helper that decides which
 * end is cut, and all parts share one style sheet so that their edges line up.
 */
import { type Ref, useState } from 'react';
import {
    Pressable,
    type PressableProps,
    type StyleProp,
    TextInput,
    type TextInputProps,
    type TextStyle,
    View,
} from 'react-native';
import { StyleSheet, useUnistyles } from 'react-native-unistyles';
import { isLeftOver } from '@/components/kit/decision/isLeftOver';
import { Icon, type IconName } from '@/components/kit/Icon';
import { StartCutText } from '@/components/kit/StartCutText';
import { scaledLines } from '@/components/kit/scaledLines';
import { Text } from '@/components/kit/Text';
import { Typography } from '@/constants/Typography';

interface RowProps extends Pick<PressableProps, 'role' | 'aria-checked'> {
    icon: IconName;
    /**
     * A marked row draws its icons in their default colour instead of the quiet one.
     */
    isMarked?: boolean;
    /** A small text above the label. */
    caption?: string;
    label: string;
    subtitle?: string;
    /** The last line is a path, whose end tells which one it is. */
    isPath?: boolean;
    endIcon?: IconName;
    dimmed?: boolean;
    onPress: () => void;
}

export function PickerRow(props: RowProps) {
    // What remains in `rest` is the role and the checked state. It is spread after the default
    // role, so a caller can turn the row into a radio button, for example.
    const { icon, isMarked, caption, label, subtitle, isPath, endIcon, dimmed, onPress, ...rest } = props;
    // The initializer runs once per mount, so later renders do not move the time that presses are
    // measured against.
    const [cameAt] = useState(() => performance.now());
    return (
        <Pressable
            role="button"
            {...rest}
            // A picker opens over the control that opens it, where the second tap of a double tap comes down.
            onPress={(press) => {
                // A press that is judged left over from before this row appeared is dropped, and
                // the row stays usable for the next one.
                if (!isLeftOver(press, cameAt)) onPress();
            }}
            style={({ pressed }) => [styles.row, pressed && styles.pressed, dimmed && styles.dimmed]}
        >
            <Icon name={icon} size={18} style={isMarked ? undefined : styles.quiet} />
            <View style={styles.words}>
                {caption ? <Line style={styles.small}>{caption}</Line> : null}
                <Line style={styles.label} isPath={isPath && !subtitle}>
                    {label}
                </Line>
                {subtitle ? (
                    <Line style={styles.small} isPath={isPath}>
                        {subtitle}
                    </Line>
                ) : null}
            </View>
            {endIcon ? <Icon name={endIcon} size={18} style={isMarked ? undefined : styles.quiet} /> : null}
        </Pressable>
    );
}

/**
 * A path loses its beginning, because its end tells folders apart. Other text wraps to a limited
 * number of lines and is cut at the end.
 */
function Line({ isPath, ...line }: { isPath?: boolean; style: StyleProp<TextStyle>; children: string }) {
    return isPath ? <StartCutText {...line} /> : <Text numberOfLines={scaledLines(2)} {...line} />;
}

/**
 * The caller's props are spread last and win over the defaults here. A `style` passed in would
 * replace the field's style, not add to it, while `ref` reaches the input through the same spread.
 */
export function PickerField({ icon, ...input }: TextInputProps & { icon: IconName; ref?: Ref<TextInput> }) {
    const { placeholder } = useUnistyles().theme.colors.input;
    return (
        <View style={styles.fieldRow}>
            <Icon name={icon} size={18} style={styles.quiet} />
            <TextInput
                disableFullscreenUI
                aria-label={input.placeholder}
                autoCapitalize="none"
                autoCorrect={false}
                placeholderTextColor={placeholder}
                style={styles.field}
                {...input}
            />
        </View>
    );
}

export function PickerHeading({ text }: { text: string }) {
    return (
        <Text numberOfLines={1} style={[styles.small, styles.line, styles.heading]}>
            {text}
        </Text>
    );
}

/**
 * Unlike a heading, a note has no line limit, so a long explanation wraps in full.
 */
export function PickerNote({ text }: { text: string }) {
    return <Text style={[styles.small, styles.line]}>{text}</Text>;
}

export const PickerDivider = () => <View style={styles.divider} />;

/**
 * The minimum heights of 44 agree with the folder height and the 44 + 1 of the field that
 * popupPlacement reckons with, so change them together.
 */
const styles = StyleSheet.create((theme) => ({
    row: {
        flexDirection: 'row',
        alignItems: 'center',
        gap: 12,
        minHeight: 44,
        paddingHorizontal: 16,
        paddingVertical: 4,
    },
    pressed: { backgroundColor: theme.colors.surfacePressed },
    dimmed: { opacity: 0.45 },
    words: { flex: 1 },
    label: { fontSize: 15, color: theme.colors.text },
    small: { fontSize: 12, color: theme.colors.textSecondary },
    quiet: { color: theme.colors.textSecondary },
    // In a browser a text of one line would let a long list press it together.
    line: { flexShrink: 0, paddingHorizontal: 16, paddingTop: 6, paddingBottom: 2 },
    heading: Typography.default('semiBold'),
    fieldRow: {
        flexDirection: 'row',
        alignItems: 'center',
        gap: 12,
        paddingHorizontal: 16,
        borderBottomWidth: StyleSheet.hairlineWidth,
        borderBottomColor: theme.colors.divider,
    },
    field: {
        ...Typography.default(),
        flex: 1,
        minWidth: 0,
        minHeight: 44,
        padding: 0,
        fontSize: 15,
        color: theme.colors.text,
        _web: { outlineStyle: 'none' },
    },
    divider: { height: StyleSheet.hairlineWidth, marginVertical: 4, backgroundColor: theme.colors.divider },
}));
