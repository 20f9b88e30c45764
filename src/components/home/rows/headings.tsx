/*
 * Draws the headings that divide a list: a plain label for a section, and a computer's name with
 * an icon and a line. The label is only text, while the rule becomes a button that leads to the
 * computer's page if it has an id.
 */
import { useRouter } from 'expo-router';
import { Pressable, View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { Icon } from '@/components/kit/Icon';
import { scaledLines } from '@/components/kit/scaledLines';
import { Text } from '@/components/kit/Text';
import { Typography } from '@/constants/Typography';

/** What stands above a part of a list: a day, or a kind of session. */
export function SectionLabel({ title }: { title: string }) {
    return (
        <Text role="heading" numberOfLines={1} style={styles.label}>
            {title}
        </Text>
    );
}

interface MachineRuleProps {
    name: string;
    /** If given, a press opens the computer's page. */
    machineId?: string | null;
    /** Draws the line on both sides of the name. */
    isCentered?: boolean;
}

/** A computer's name on a line across the list. */
export function MachineRule({ name, machineId, isCentered = false }: MachineRuleProps) {
    // The hook stands before the early return, so that it runs on every render, with or without an
    // id.
    const router = useRouter();
    // Both forms below share this content. With a line on each side, the two take equal widths and
    // keep the name in the middle; otherwise the name starts at the left and one line fills the
    // rest.
    const content = (
        <>
            {isCentered ? <View style={styles.line} /> : null}
            <Icon name="desktop-outline" size={15} style={styles.quiet} />
            <Text numberOfLines={scaledLines(3)} style={styles.machine}>
                {name}
            </Text>
            <View style={styles.line} />
        </>
    );
    // Null, undefined and an empty id all give a plain view that can't be pressed. Any other id is
    // encoded for the path, so that "a/b" becomes "a%2Fb" and stays one segment.
    if (!machineId) return <View style={styles.rule}>{content}</View>;
    return (
        <Pressable
            role="button"
            style={({ pressed }) => [styles.rule, pressed && styles.pressed]}
            onPress={() => router.navigate(`/machine/${encodeURIComponent(machineId)}`)}
        >
            {content}
        </Pressable>
    );
}

/**
 * A long name shrinks and wraps, while `minWidth` keeps a short piece of the line visible beside
 * it.
 */
const styles = StyleSheet.create((theme) => ({
    label: {
        ...Typography.default('semiBold'),
        paddingTop: 16,
        paddingBottom: 6,
        paddingHorizontal: 16,
        fontSize: 12,
        lineHeight: 16,
        letterSpacing: 0.6,
        textTransform: 'uppercase',
        color: theme.colors.groupped.sectionTitle,
    },
    rule: { flexDirection: 'row', alignItems: 'center', gap: 8, minHeight: 44, marginTop: 8, paddingHorizontal: 16 },
    pressed: { opacity: 0.5 },
    quiet: { color: theme.colors.textSecondary },
    machine: {
        ...Typography.default('semiBold'),
        flexShrink: 1,
        fontSize: 14,
        lineHeight: 20,
        color: theme.colors.textSecondary,
    },
    line: { flex: 1, minWidth: 16, height: StyleSheet.hairlineWidth, backgroundColor: theme.colors.divider },
}));
