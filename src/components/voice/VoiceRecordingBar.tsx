/*
 * Shows a running recording: the time, a moving picture of the loudness, and a hint on how to
 * finish or cancel. The seconds come from the parent, while `VoiceWaveform` asks the recorder for
 * its level on a timer of its own. So the two are drawn at their own pace, and the recorder is
 * only read here, not started or stopped.
 */
import { memo, useEffect, useState } from 'react';
import { View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { scaledLines } from '@/components/kit/scaledLines';
import { Text } from '@/components/kit/Text';
import { Typography } from '@/constants/Typography';
import type { Recorder } from '@/platform/media/microphone.types';
import { isNearingRecordingLimit } from '@/sync/voice/voiceCommandPayload';
import { appendWaveformSample, normalizeMeteringDb, type WaveformSample } from '@/sync/voice/waveform';
import { t } from '@/text/t';
import { VoiceButton, VoicePanel, voiceStyles } from './voiceParts';

const SAMPLE_MS = 100;
const HEIGHT = 32;

interface Props {
    seconds: number;
    recorder: Recorder;
    /** Only for a recording that no finger holds, since it cannot be cancelled by a slide. */
    onCancel?: () => void;
}

export function VoiceRecordingBar({ seconds, recorder, onCancel }: Props) {
    // Whether `onCancel` is given also tells which kind of recording this is, so it selects the
    // hint, the room for the hint and the button together.
    const usualHint = onCancel ? 'voiceCommand.recordingTapHint' : 'voiceCommand.recordingHint';
    const isNearLimit = isNearingRecordingLimit(seconds);
    // The seconds are padded to two digits, the minutes are not: 65 gives 1:05. Whole seconds are
    // expected, since the remainder is printed as it is.
    return (
        <VoicePanel style={[styles.bar, !!onCancel && styles.withButton]}>
            <View style={styles.dot} />
            <VoiceWaveform recorder={recorder} />
            <Text style={[styles.time, voiceStyles.digits, isNearLimit && voiceStyles.warning]}>
                {`${Math.floor(seconds / 60)}:${String(seconds % 60).padStart(2, '0')}`}
            </Text>
            {/* The hint ends with how to cancel, and a single line on a small phone would cut that off. */}
            <Text
                numberOfLines={scaledLines(onCancel ? 3 : 2)}
                style={[voiceStyles.small, styles.hint, isNearLimit && voiceStyles.warning]}
            >
                {t(isNearLimit ? 'voiceCommand.nearingLimitHint' : usualHint)}
            </Text>
            {onCancel ? <VoiceButton look="link" label={t('common.cancel')} onPress={onCancel} /> : null}
        </VoicePanel>
    );
}

/**
 * `memo` keeps the parent's render for each new second from drawing the samples again, as long as
 * the recorder stays the same object.
 */
const VoiceWaveform = memo(({ recorder }: { recorder: Recorder }) => {
    const [samples, setSamples] = useState<WaveformSample[]>([]);
    useEffect(() => {
        const timer = setInterval(() => {
            const level = normalizeMeteringDb(recorder.level());
            // The update starts from the samples held at that moment. Reading `samples` directly
            // would leave the timer with the empty list of the first render, as the effect does
            // not run again for new samples.
            setSamples((held) => appendWaveformSample(held, level));
        }, SAMPLE_MS);
        return () => clearInterval(timer);
    }, [recorder]);
    // A level of 0.5 gives a stroke 16 high. Silence at level 0 still gives 2, so that the line
    // does not vanish.
    return (
        <View aria-hidden style={styles.wave}>
            {samples.map(({ id, level }) => (
                <View key={id} style={[styles.sample, { height: Math.max(2, level * HEIGHT) }]} />
            ))}
        </View>
    );
});

/**
 * Strokes are lined up at the end of `wave`, so those that do not fit are cut off at its start.
 * Its `minWidth` keeps the hint from squeezing it away.
 */
const styles = StyleSheet.create((theme) => ({
    bar: { flexDirection: 'row', alignItems: 'center', gap: 8, minHeight: 48 },
    withButton: { paddingRight: 2 },
    dot: { width: 8, height: 8, borderRadius: 4, backgroundColor: theme.colors.textDestructive },
    wave: {
        flex: 1,
        flexDirection: 'row',
        alignItems: 'center',
        justifyContent: 'flex-end',
        gap: 2,
        minWidth: 40,
        height: HEIGHT,
        overflow: 'hidden',
    },
    sample: { width: 3, borderRadius: 1.5, backgroundColor: theme.colors.textDestructive },
    time: { ...Typography.default('semiBold'), fontSize: 17, color: theme.colors.text },
    hint: { flexShrink: 1, paddingVertical: 4, textAlign: 'right' },
}));
