/*
 * Draws the heading of one computer in the home list, with its connection state, a microphone and
 * a chevron that folds the section. What it shows comes in as a finished `section` row; what it
 * does comes from the context that the home provides. A press on the name or the chevron sends the
 * section's key up through `toggle`, and the result comes back as a new row with another `hidden`.
 * The heading keeps no state of its own, so the fold and the running start have one owner, the
 * home.
 */
import { memo } from 'react';
import { Pressable, View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { Icon } from '@/components/kit/Icon';
import { Spinner } from '@/components/kit/Spinner';
import { scaledLines } from '@/components/kit/scaledLines';
import { Text } from '@/components/kit/Text';
import { Typography } from '@/constants/Typography';
import type { MachineChoice } from '@/sync/machines/machineChoices';
import { useIsLineDown } from '@/sync/storage/hooks/accountHooks';
import { t } from '@/text/t';
import { Attention } from './Attention';
import { useMachineHome } from './machineHomeContext';
import type { MachineHomeRow } from './machineSessionGroups';

/** Names a computer and says whether it answers. A press closes and opens what belongs to it. */
export const MachineHeading = memo(({ section }: { section: Extract<MachineHomeRow, { type: 'machine' }> }) => {
    // A section of sessions whose computer the account does not have carries null for both
    // `choice` and `online`, so it gets neither a connection state nor a microphone. `attention`
    // is set only while the section is closed, because open rows show their own dots.
    const { key, choice, name, online, hidden, attention } = section;
    const { toggle } = useMachineHome();
    // Compare with null, not for truth: a closed computer without sessions has `hidden` 0, which
    // must still count as closed and show its count.
    const isOpen = hidden === null;
    return (
        <View style={styles.row}>
            <Pressable
                role="button"
                aria-expanded={isOpen}
                style={({ pressed }) => [styles.name, pressed && styles.pressed]}
                onPress={() => toggle(key)}
            >
                <Icon name="desktop-outline" size={22} style={styles.quiet} />
                <View style={styles.texts}>
                    {/* Beside its buttons a long name takes three lines, and its end may be all that tells which one it is. */}
                    <Text numberOfLines={scaledLines(3)} style={styles.title}>
                        {name}
                    </Text>
                    {online === null ? null : <MachineState online={online} />}
                </View>
            </Pressable>
            {attention ? <Attention state={attention} tone="blocked" /> : null}
            {isOpen ? null : <Text style={styles.count}>{t('home.sessionsCount', { count: hidden })}</Text>}
            {choice ? <MachineMicButton choice={choice} /> : null}
            <Pressable
                role="button"
                aria-label={name}
                aria-expanded={isOpen}
                style={({ pressed }) => [styles.chevron, pressed && styles.pressed]}
                onPress={() => toggle(key)}
            >
                <Icon name={isOpen ? 'chevron-down' : 'chevron-forward'} size={20} style={styles.quiet} />
            </Pressable>
        </View>
    );
});

/** Without a connection nobody knows whether a computer is online. The header says that once for all of them. */
function MachineState({ online }: { online: boolean }) {
    // The parent mounts this only if `online` is known, so a heading without a computer never gets
    // here. While the line is down the whole state disappears, rather than showing the last known
    // value.
    if (useIsLineDown()) return null;
    return (
        <View style={styles.state}>
            {online ? <View style={styles.dot} /> : null}
            <Text style={online ? styles.connected : styles.notConnected}>
                {t(online ? 'home.connected' : 'home.notConnected')}
            </Text>
        </View>
    );
}

/** Starts a session on the computer that listens at once. */
function MachineMicButton({ choice }: { choice: MachineChoice }) {
    // The id comes through the context and not through `section`, so a start that begins or ends
    // reaches every mounted microphone although the heading is memoized on its props.
    const { startingId, startVoice } = useMachineHome();
    const isStarting = startingId === choice.id;
    // One running start blocks the microphones of all computers. With `startingId` "desk", the
    // desk shows the spinner and is disabled, and an online laptop is disabled but keeps its icon.
    // With `startingId` null, only computers that are offline are disabled.
    const disabled = !choice.online || startingId !== null;
    return (
        <Pressable
            role="button"
            aria-label={t('home.startVoice')}
            aria-busy={isStarting}
            disabled={disabled}
            style={({ pressed }) => [styles.mic, disabled && styles.micDisabled, pressed && styles.pressed]}
            onPress={() => startVoice(choice)}
        >
            {isStarting ? (
                <Spinner label={null} />
            ) : (
                <Icon name="mic" size={22} style={disabled ? styles.quiet : styles.micIcon} />
            )}
        </Pressable>
    );
}

/**
 * `name` and `texts` take the width that the buttons leave, and `minWidth: 0` lets them shrink
 * below a long name, which then wraps instead of pushing the buttons out. `micDisabled` only
 * replaces the background, so it has to come after `mic` in the style array. The radius of 22 is
 * half of 44 and makes the microphone a circle.
 */
const styles = StyleSheet.create((theme) => ({
    row: {
        flexDirection: 'row',
        alignItems: 'center',
        gap: 4,
        minHeight: 56,
        marginTop: 12,
        paddingLeft: 16,
        paddingRight: 4,
    },
    pressed: { opacity: 0.6 },
    name: { flex: 1, flexDirection: 'row', alignItems: 'center', gap: 12, minHeight: 56, minWidth: 0 },
    texts: { flex: 1, minWidth: 0 },
    title: { ...Typography.default('semiBold'), fontSize: 17, lineHeight: 22, color: theme.colors.text },
    state: { flexDirection: 'row', alignItems: 'center', gap: 6 },
    dot: { width: 7, height: 7, borderRadius: 4, backgroundColor: theme.colors.status.connected },
    connected: { fontSize: 13, lineHeight: 18, color: theme.colors.status.connected },
    notConnected: { fontSize: 13, lineHeight: 18, color: theme.colors.textSecondary },
    quiet: { color: theme.colors.textSecondary },
    count: { marginRight: 8, fontSize: 13, color: theme.colors.textSecondary },
    mic: {
        width: 44,
        height: 44,
        alignItems: 'center',
        justifyContent: 'center',
        borderRadius: 22,
        backgroundColor: theme.colors.accent,
    },
    micDisabled: { backgroundColor: theme.colors.surfaceHighest },
    micIcon: { color: '#FFFFFF' },
    chevron: { width: 44, height: 44, alignItems: 'center', justifyContent: 'center' },
}));
