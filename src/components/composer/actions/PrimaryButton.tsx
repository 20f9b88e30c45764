/*
 * Turns the composer's current action into one button: `primary` picks the fill, the icon and the
 * spoken label, while `useHoldToTalk` supplies the touch handlers. A plain press goes on to `tap`,
 * which looks again at what the field holds at that moment. `VoiceFace` draws the states of the
 * microphone. Fill, face and disabled state are worked out separately, so a new action has to be
 * considered in each of them.
 */
import { View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { BubblePressable } from '@/components/kit/buttons/BubblePressable';
import { touchMargin } from '@/components/kit/buttons/touchMargin';
import { Icon } from '@/components/kit/Icon';
import { Spinner } from '@/components/kit/Spinner';
import { Text } from '@/components/kit/Text';
import { Typography } from '@/constants/Typography';
import { keepFieldFocus } from '@/platform/input/keepFieldFocus';
import { t } from '@/text/t';
import type { VoiceProps } from '../agentInputProps';
import { MOBILE_COMPOSER_METRICS, resolveMobileComposerActionGeometry } from '../composerMetrics';
import type { ComposerActions } from './useComposerActions';
import { useHoldToTalk } from './useHoldToTalk';

interface Props {
    actions: ComposerActions;
    blockSend?: boolean;
    voice: VoiceProps;
    /** There is room for words beside the microphone. */
    hasWords: boolean;
}

/**
 * Goes into both `hitSlop` and the button's margin, so the two change together.
 */
const TOUCH_MARGIN = 10;

/** The phone's one button that sends, stops the agent, or is held to talk. */
export function PrimaryButton({ actions: { primary, isStopping, isNew, tap }, blockSend, voice, hasWords }: Props) {
    const isVoice = primary === 'voice';
    // A recording that no finger holds is ended by a tap, so the label then says "send" and no
    // longer asks for a hold.
    const asksToHold = isVoice && !voice.isRecordingUnheld;
    const { isHeld, isCancelArmed, gestures } = useHoldToTalk(isVoice, voice, tap);
    // Once a stop has been requested, `canAbort` is false and `primary` moves on, with an empty
    // field to 'voice' or 'idle'. Without `isStopping` the button would then offer the microphone
    // while the abort is still running.
    const isBusy = isStopping || primary === 'sending';
    // 'blocked' counts as enabled, so that a press still gets through to `send`, which can shake
    // the panel.
    const isEnabled = !isBusy && primary !== 'idle';

    let fill = primary === 'send' || isVoice ? styles.active : styles.inactive;
    // Stop comes before the lock: a session that takes no message may still have an agent at work,
    // and with an empty field `primary` is then 'stop'.
    if (primary === 'stop') fill = styles.stop;
    else if (blockSend) fill = styles.locked;

    let face = <Icon name="arrow-up" size={22} style={!isEnabled && styles.quiet} />;
    // The spinner comes first, since during a stop `primary` may already be 'voice' or 'send',
    // whose icon would hide that the button is busy.
    if (isBusy) face = <Spinner label={null} />;
    else if (primary === 'stop') face = <Icon name="stop" size={18} style={styles.stopGlyph} />;
    else if (blockSend) face = <Icon name="lock-closed" size={18} style={styles.quiet} />;
    else if (isVoice) face = <VoiceFace voice={voice} isCancelArmed={isCancelArmed} hasWords={hasWords} />;

    return (
        <View {...keepFieldFocus}>
            <BubblePressable
                {...gestures}
                role="button"
                aria-label={
                    primary === 'stop' ? 'Stop' : t(asksToHold ? 'voiceCommand.holdToTalk' : 'voiceCommand.send')
                }
                aria-busy={isBusy}
                // The button stays enabled while it is held, even if it should be disabled by now: otherwise the hold
                // would never end.
                disabled={(!isEnabled || isNew) && !isHeld}
                hitSlop={TOUCH_MARGIN}
                style={[styles.button, isVoice && styles.held, isVoice && hasWords && styles.pill, fill]}
            >
                <View style={styles.face}>{face}</View>
            </BubblePressable>
        </View>
    );
}

function VoiceFace({
    voice,
    isCancelArmed,
    hasWords,
}: {
    voice: VoiceProps;
    isCancelArmed: boolean;
    hasWords: boolean;
}) {
    if (voice.isVoiceCommandSending) return <Spinner label={null} />;
    // The crossed-out microphone says that letting go now cancels. For a touch that began at y =
    // 700, it shows at 639, a slide of 61, and goes away again at 640, since 60 is not beyond the
    // limit.
    if (voice.isVoiceCommandRecording) {
        return <Icon name={isCancelArmed ? 'mic-off' : 'mic'} size={22} style={styles.recording} />;
    }
    // The words go as soon as the microphone is active, but the wide pill depends only on
    // `isVoice` and `hasWords`, so this change of face does not resize the button.
    if (voice.isMicActive || !hasWords) return <Icon name="mic" size={22} />;
    return (
        <View style={styles.invitation}>
            <Icon name="mic" size={16} />
            <Text numberOfLines={2} adjustsFontSizeToFit maxFontSizeMultiplier={1.2} style={styles.label}>
                {t('voiceCommand.holdToTalk')}
            </Text>
        </View>
    );
}

const styles = StyleSheet.create((theme) => ({
    button: { ...resolveMobileComposerActionGeometry('primary'), ...touchMargin(TOUCH_MARGIN) },
    // Otherwise a browser takes the slide for scrolling.
    held: { _web: { touchAction: 'none' } },
    pill: { width: MOBILE_COMPOSER_METRICS.primaryActionSize + MOBILE_COMPOSER_METRICS.primaryActionWordsWidth },
    // The face changes under the finger, and a touch that began on a view that has since been removed never ends. So
    // the face takes no touches.
    face: { pointerEvents: 'none' },
    stop: { backgroundColor: theme.dark ? '#F5F5F5' : theme.colors.button.primary.background },
    locked: { backgroundColor: theme.colors.surfaceHigh, borderWidth: 1, borderColor: theme.colors.divider },
    active: { backgroundColor: theme.colors.surfaceHighest },
    inactive: { backgroundColor: theme.dark ? '#3A3A3C' : '#D1D1D6' },
    stopGlyph: { color: theme.dark ? '#000000' : '#FFFFFF' },
    quiet: { color: theme.colors.textSecondary },
    recording: { color: theme.colors.textDestructive },
    invitation: { flexDirection: 'row', alignItems: 'center', maxWidth: 88, gap: 2 },
    label: { ...Typography.default('semiBold'), flexShrink: 1, fontSize: 11, color: theme.colors.text },
}));
