/*
 * Presents a result that can be listened to: a round button beside a heading with the playback
 * state, and the text in a small scrolling window. The card keeps no playback state of its own.
 * `playback` comes in from the parent and presses go out through `onPlay` and `onPause`, so icon
 * and heading change only when the parent passes a new state.
 */
import { memo } from 'react';
import { Pressable, ScrollView, View } from 'react-native';
import { StyleSheet, useUnistyles } from 'react-native-unistyles';
import { primaryColors } from '@/components/kit/buttons/primaryColors';
import { useLeftOver } from '@/components/kit/decision/useLeftOver';
import { halfLineWindow } from '@/components/kit/halfLineWindow';
import { Icon } from '@/components/kit/Icon';
import { Spinner } from '@/components/kit/Spinner';
import { Text } from '@/components/kit/Text';
import type { VoicePlayback } from '@/sync/voice/resultVoice';
import { t } from '@/text/t';
import type { ResultVoiceState } from '@/wire/resultVoice';
import { barStyles } from './barStyles';

interface Props {
    resultVoice: ResultVoiceState;
    /**
     * Every value except `idle` is also the end of a translation key, `voiceResult.…`, so a new
     * value needs a text there.
     */
    playback: VoicePlayback;
    /** There is little height, so that only the beginning of the text is in sight. */
    isLow: boolean;
    /** Undefined while nothing may be played. */
    onPlay: (() => void) | undefined;
    /**
     * Always given, unlike `onPlay`: what is playing can be paused even while nothing new may be
     * started.
     */
    onPause: () => void;
}

/** How much of a text is shown: far more than anybody would listen to. */
const LONGEST_SUMMARY = 20_000;
/**
 * The height of one line, shared by the text style and the window around it. If the two differed,
 * the window would be measured in lines that the text does not have.
 */
const LINE = 20;

export const VoiceResultCard = memo(({ resultVoice, playback, isLow, onPlay, onPause }: Props) => {
    const { tint } = primaryColors(useUnistyles().theme);
    const isPlaying = playback === 'playing';
    const hasFailed = playback === 'error';
    // The direction of the button follows the reported state, so the same press pauses during
    // playback and plays otherwise.
    const onPress = isPlaying ? onPause : onPlay;
    // The second tap of a double tap would pause what the first one has begun.
    const isLeftOver = useLeftOver(String(isPlaying));
    // While something plays, `onPress` is `onPause`, so a missing `onPlay` disables the button
    // only when it would start playback. An error and the states `loading` and `idle` disable it
    // in any case.
    const disabled = hasFailed || playback === 'loading' || playback === 'idle' || !onPress;
    return (
        <View
            role="group"
            aria-label={t('voiceResult.title')}
            style={[barStyles.panel, barStyles.row, hasFailed && styles.failed]}
        >
            <Pressable
                role="button"
                aria-label={t(isPlaying ? 'voiceResult.pause' : 'voiceResult.play')}
                disabled={disabled}
                style={({ pressed }) => [styles.play, (disabled || pressed) && styles.dimmed]}
                onPress={(press) => {
                    // A press that counts as left over is dropped altogether; it neither plays nor
                    // pauses.
                    if (!isLeftOver(press)) onPress?.();
                }}
            >
                {playback === 'loading' ? (
                    <Spinner label={null} color={tint} />
                ) : (
                    <Icon name={isPlaying ? 'pause' : 'play'} size={20} style={{ color: tint }} />
                )}
            </Pressable>
            <View style={barStyles.wide}>
                <View style={styles.heading}>
                    <Text style={barStyles.title}>{t('voiceResult.title')}</Text>
                    {playback === 'idle' ? null : (
                        <Text style={[barStyles.small, hasFailed && styles.failure]}>
                            {t(`voiceResult.${playback}`)}
                        </Text>
                    )}
                </View>
                {/* A long text scrolls here, so that it does not push the composer off the screen. */}
                <ScrollView
                    tabIndex={0}
                    nestedScrollEnabled
                    persistentScrollbar
                    style={{ maxHeight: halfLineWindow((isLow ? 1 : 7) * LINE, LINE) }}
                >
                    <Text style={styles.text}>{resultVoice.text.slice(0, LONGEST_SUMMARY)}</Text>
                </ScrollView>
            </View>
        </View>
    );
});

/**
 * `failed` sets only the border colour and has to come after `barStyles.panel` in the style list
 * to win over the divider colour.
 */
const styles = StyleSheet.create((theme) => ({
    failed: { borderColor: theme.colors.textDestructive },
    failure: { color: theme.colors.textDestructive },
    play: {
        width: 44,
        height: 44,
        alignItems: 'center',
        justifyContent: 'center',
        borderRadius: 22,
        backgroundColor: primaryColors(theme).background,
    },
    dimmed: { opacity: 0.5 },
    heading: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'baseline', columnGap: 8 },
    text: { fontSize: 14, lineHeight: LINE, color: theme.colors.text },
}));
