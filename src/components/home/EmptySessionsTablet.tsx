/*
 * Fills the empty sidebar with an icon, a title, a hint and at most one button. describe turns the
 * list of computers into these words and the name of an action, and the component maps that name
 * to a button: one opens the page for a new session, the other starts the troubleshooting. Neither
 * function keeps state, so the view follows the list of computers.
 */
import { useRouter } from 'expo-router';
import { View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { RoundButton } from '@/components/kit/buttons/RoundButton';
import { Icon } from '@/components/kit/Icon';
import { Text } from '@/components/kit/Text';
import { Typography } from '@/constants/Typography';
import { useMachineChoices } from '@/hooks/machine/useMachineChoices';
import { useOfflineMachineTroubleshooting } from '@/hooks/machine/useOfflineMachineTroubleshooting';
import type { MachineChoice } from '@/sync/machines/machineChoices';

// These words are the same in every language.

function describe(computers: readonly MachineChoice[]) {
    // The second computer matters only for the wording of the last case.
    const [first, second] = computers;
    // This test has to come first: some() is false for an empty list, so the code would run on to
    // the last case and fail on first.name.
    if (!first) {
        return {
            icon: 'terminal-outline',
            title: 'No sessions yet',
            hint: 'Install and run Ombrix on your computer to connect it.',
            action: null,
        } as const;
    }
    // One computer online is enough, even if the others are not.
    if (computers.some(({ online }) => online)) {
        return {
            icon: 'terminal-outline',
            title: 'No sessions yet',
            hint: 'Start a new session on any of your connected machines.',
            action: 'start',
        } as const;
    }
    // Here there is at least one computer and none is online. One alone is called by its name, and
    // two or more share a general title.
    return {
        icon: 'cloud-offline-outline',
        title: second ? 'No machines are reachable' : `${first.name} is unreachable`,
        hint: 'Bring a machine online to start a session.',
        action: 'troubleshoot',
    } as const;
}

/** What the sidebar shows while there is no session to list. */
export function EmptySessionsTablet() {
    const router = useRouter();
    const troubleshoot = useOfflineMachineTroubleshooting();
    // The "as const" in each case keeps action a union of 'start', 'troubleshoot' and null, so the
    // comparisons below are checked by the compiler. With null, neither button is drawn.
    const { icon, title, hint, action } = describe(useMachineChoices());
    return (
        <View style={styles.page}>
            <Icon name={icon} size={64} style={styles.icon} />
            <Text style={styles.title}>{title}</Text>
            <Text style={styles.hint}>{hint}</Text>
            {action === 'start' ? (
                <RoundButton
                    size="normal"
                    icon="add"
                    title="Start New Session"
                    onPress={() => router.navigate('/new')}
                />
            ) : null}
            {action === 'troubleshoot' ? (
                <RoundButton size="normal" icon="help-circle-outline" title="Troubleshoot" onPress={troubleshoot} />
            ) : null}
        </View>
    );
}

/**
 * The icon and the hint add a margin of 8 to the gap of 8, which sets them 16 apart from what
 * follows, while title and hint stay 8 apart.
 */
const styles = StyleSheet.create((theme) => ({
    page: { flex: 1, alignItems: 'center', justifyContent: 'center', gap: 8, padding: 24 },
    icon: { marginBottom: 8, color: theme.colors.textSecondary },
    title: {
        ...Typography.default('semiBold'),
        fontSize: 18,
        lineHeight: 24,
        textAlign: 'center',
        color: theme.colors.text,
    },
    hint: {
        marginBottom: 8,
        fontSize: 14,
        lineHeight: 20,
        textAlign: 'center',
        color: theme.colors.textSecondary,
    },
}));
