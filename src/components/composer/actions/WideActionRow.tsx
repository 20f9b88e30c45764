/*
 * Lays out the wide action row: the mode controls, "Stop", files and photo come first, and one
 * button stands at the end. Stopping and sending have separate buttons, so `SendButton` draws
 * itself from `hasContent` and the host's flags and does not look at `primary`. While a voice
 * command is being recorded, `EndRecordingButton` takes the place of `SendButton`. Zen mode leaves
 * only the button at the end.
 */
import { Pressable, View } from 'react-native';
import { StyleSheet, useUnistyles } from 'react-native-unistyles';
import { primaryColors } from '@/components/kit/buttons/primaryColors';
import { Icon } from '@/components/kit/Icon';
import { Spinner } from '@/components/kit/Spinner';
import { keepFieldFocus } from '@/platform/input/keepFieldFocus';
import { t } from '@/text/t';
import { Shaker } from '../popups/Shaker';
import { FileViewerButton } from './FileViewerButton';
import type { ActionRowProps } from './PhoneActionRow';
import { SmallButton } from './SmallButton';

export function WideActionRow({ host, actions, stopShaker, children }: ActionRowProps) {
    const { zenMode, onAbort, sessionId, onFileViewerPress, onPickImages, selectedImages } = host;
    // In zen mode an empty group stays, because its `flex: 1` keeps the last button at the end of
    // the row. "Stop" depends on `onAbort` alone and not on whether the agent is at work, so it
    // does not come and go under a finger. Its child is null unless a stop is running, and
    // `SmallButton` then falls back to the icon.
    return (
        <View style={styles.row}>
            {zenMode ? (
                <View style={styles.group} />
            ) : (
                <View style={styles.group}>
                    {children}
                    {onAbort ? (
                        <Shaker ref={stopShaker}>
                            <SmallButton
                                label="Stop"
                                icon="stop"
                                disabled={actions.isStopping || actions.isNew}
                                onPress={actions.stop}
                            >
                                {actions.isStopping ? <Spinner label={null} /> : null}
                            </SmallButton>
                        </Shaker>
                    ) : null}
                    {sessionId && onFileViewerPress ? <FileViewerButton onPress={onFileViewerPress} /> : null}
                    {onPickImages ? (
                        <SmallButton
                            label="Add photo"
                            icon="image-outline"
                            isHighlighted={!!selectedImages?.length}
                            onPress={onPickImages}
                        />
                    ) : null}
                </View>
            )}
            {host.isVoiceCommandRecording ? (
                <EndRecordingButton onPress={host.onMicRelease} />
            ) : (
                <SendButton host={host} actions={actions} />
            )}
        </View>
    );
}

/**
 * The wide layout has no button to hold. But a recording may have begun by itself, or before the phone was turned, and
 * needs a button that ends it.
 */
function EndRecordingButton({ onPress }: { onPress?: () => void }) {
    // Letting go is what sends a held recording, so this button calls the same `onMicRelease` and
    // is labelled "send". Without a callback a press does nothing.
    return (
        <Pressable
            role="button"
            aria-label={t('voiceCommand.send')}
            style={({ pressed }) => [styles.send, pressed && styles.pressed]}
            onPress={() => onPress?.()}
        >
            <View style={[styles.circle, styles.locked]}>
                <Icon name="mic" size={18} style={styles.recording} />
            </View>
        </Pressable>
    );
}

/**
 * With an empty field and a working agent, `primary` would be 'stop'; this button shows an idle
 * arrow instead, since "Stop" has its own place.
 */
function SendButton({ host, actions: { hasContent, isNew, send } }: Pick<ActionRowProps, 'host' | 'actions'>) {
    const { blockSend, isSending, isSendDisabled } = host;
    // The spinner takes its colour as a prop, so the tint is read from the theme here as well as
    // in the styles.
    const { tint } = primaryColors(useUnistyles().theme);
    // `blockSend` plays no part: with content and the other two flags unset, a press on the lock
    // still reaches `send`, which shakes the panel if the field has text.
    const isAllowed = hasContent && !isSending && !isSendDisabled;

    // Not simply the opposite of `isAllowed`. With content and `isSending` set, both are false:
    // the button takes no press, yet keeps its active fill behind the spinner.
    const isIdle = !isSending && (!hasContent || isSendDisabled);
    let fill = isIdle ? styles.inactive : styles.active;
    if (blockSend) fill = styles.locked;

    let face = <Icon name="arrow-up" size={18} style={isIdle ? styles.idleGlyph : styles.glyph} />;
    // The spinner wins over the lock, but the locked fill stays. The tint belongs to the primary
    // background, so on the locked one the spinner gets no colour from here.
    if (isSending) face = <Spinner label={null} color={blockSend ? undefined : tint} />;
    else if (blockSend) face = <Icon name="lock-closed" size={15} style={styles.lock} />;

    return (
        <View {...keepFieldFocus}>
            <Pressable
                role="button"
                aria-label={t('voiceCommand.send')}
                disabled={!isAllowed || isNew}
                style={({ pressed }) => [styles.send, pressed && styles.pressed]}
                onPress={send}
            >
                <View style={[styles.circle, fill]}>{face}</View>
            </Pressable>
        </View>
    );
}

/**
 * `SendButton` and `EndRecordingButton` share the 44-point touch area and the 32-point circle
 * inside it, so one replaces the other without moving the row.
 */
const styles = StyleSheet.create((theme) => ({
    row: { flexDirection: 'row', alignItems: 'center' },
    group: { flex: 1, flexDirection: 'row', alignItems: 'center', gap: 8, overflow: 'hidden' },
    send: { width: 44, height: 44, alignItems: 'center', justifyContent: 'center' },
    pressed: { opacity: 0.7 },
    // In a browser, an event on the face of a disabled button would not reach the view around the button, which keeps
    // the focus in the field.
    circle: {
        pointerEvents: 'none',
        width: 32,
        height: 32,
        borderRadius: 16,
        alignItems: 'center',
        justifyContent: 'center',
    },
    active: { backgroundColor: primaryColors(theme).background },
    inactive: { backgroundColor: primaryColors(theme).disabled },
    locked: { backgroundColor: theme.colors.surfaceHigh, borderWidth: 1, borderColor: theme.colors.divider },
    glyph: { color: primaryColors(theme).tint },
    idleGlyph: { color: theme.dark ? theme.colors.textSecondary : primaryColors(theme).tint },
    recording: { color: theme.colors.textDestructive },
    lock: { color: theme.colors.textSecondary },
}));
