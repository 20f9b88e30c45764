/*
 * Draws the error of a tool call at two lengths: the first lines in a small box for a card, and
 * the full, selectable text for a call's page. Both remove terminal codes first and mark turning
 * signs in what is left. Only the short form looks inside the message for a tool-use error, which
 * earns it a warning icon.
 */
import { View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { Icon } from '@/components/kit/Icon';
import { PiecewiseText } from '@/components/kit/PiecewiseText';
import { Text } from '@/components/kit/Text';
import { Typography } from '@/constants/Typography';
import { markTurningSigns } from '@/utils/strings/markTurningSigns';
import { withoutTerminalCodes } from '@/utils/strings/withoutTerminalCodes';
import { parseToolUseError } from '../words/toolResults';

/** How much of an error a card lays out: more than its box has room for at any width. */
const SHOWN_UNITS = 2000;

/** The beginning of an error. */
export function ToolError({ message }: { message: string }) {
    // Parsing gets the whole message, but the cut to 2000 units comes before the cleaning, so that
    // an enormous error costs little there. An empty or missing parsed text falls back to the raw
    // message.
    const { isToolUseError, errorMessage } = parseToolUseError(message);
    return (
        <View style={[styles.box, styles.short]}>
            {isToolUseError ? <Icon name="warning" size={16} style={styles.warning} /> : null}
            <Text numberOfLines={5} style={[styles.text, styles.beside]}>
                {markTurningSigns(withoutTerminalCodes((errorMessage || message).slice(0, SHOWN_UNITS)))}
            </Text>
        </View>
    );
}

/** The whole error, for a call's page. */
export function WholeToolError({ message }: { message: string }) {
    // Here the message is neither parsed nor cut.
    return (
        <View style={styles.box}>
            <PiecewiseText text={markTurningSigns(withoutTerminalCodes(message))} selectable style={styles.text} />
        </View>
    );
}

/**
 * The short box fits its five lines: 5 × 18 of text, 2 × 11 of padding and 2 × 1 of border make
 * 114, just under the height of 115. Larger system fonts are clipped by the hidden overflow.
 */
const styles = StyleSheet.create((theme) => ({
    box: {
        padding: 11,
        borderRadius: 6,
        borderWidth: 1,
        borderColor: theme.colors.box.error.border,
        backgroundColor: theme.colors.box.error.background,
    },
    short: { maxHeight: 115, marginVertical: 10, flexDirection: 'row', gap: 8, overflow: 'hidden' },
    warning: { color: theme.colors.box.warning.text },
    text: { ...Typography.default(), fontSize: 13, lineHeight: 18, color: theme.colors.box.error.text },
    beside: { flex: 1 },
}));
