/*
 * Draws the slim bars that tell the user something about voice input and need no decision. Each
 * exported bar only picks its text and, where there is something to stop, a link button;
 * `NoticeBar` does the common layout. The undo bar alone keeps something between renders: the time
 * at which its present words came up, against which a press is checked.
 */
import { type ReactNode, useLayoutEffect, useRef } from 'react';
import { StyleSheet } from 'react-native-unistyles';
import { isLeftOver } from '@/components/kit/decision/isLeftOver';
import { Text } from '@/components/kit/Text';
import type { Instruction } from '@/sync/voice/voiceGate';
import { t } from '@/text/t';
import { VoiceButton, VoicePanel, voiceStyles } from './voiceParts';

const SHOWN_LETTERS = 24;

export function VoiceWaitingModelBar({ onCancel }: { onCancel: () => void }) {
    return (
        <NoticeBar text={t('voiceCommand.waitingModel')}>
            <VoiceButton look="link" label={t('common.cancel')} onPress={onCancel} />
        </NoticeBar>
    );
}

export const VoiceTapHintBar = () => <NoticeBar text={t('voiceCommand.tapHint')} />;

export function VoiceUndoBar({ words, onUndo }: { words: Instruction; onUndo: () => void }) {
    const { text } = words;
    // The next words come up where the last ones were undone, and the second tap of a double tap must not drop them, too.
    const cameAt = useRef(0);
    // biome-ignore lint/correctness/useExhaustiveDependencies: other words are another bar
    useLayoutEffect(() => {
        cameAt.current = performance.now();
    }, [words]);
    // Splits by code point, so that an emoji made of two units is not cut in half. A code point
    // takes at most two units, so 50 units hold at least 25 of them, enough to tell that the text
    // is too long without splitting all of it.
    const letters = Array.from(text.slice(0, 2 * SHOWN_LETTERS + 2));
    // Text of 30 plain letters becomes its first 24 and an ellipsis, while text of exactly 24
    // stays whole.
    const start = letters.length > SHOWN_LETTERS ? `${letters.slice(0, SHOWN_LETTERS).join('')}…` : text;
    return (
        <NoticeBar text={t('voiceCommand.pendingToast', { text: start })} lines={1}>
            <VoiceButton
                look="link"
                label={t('voiceCommand.undo')}
                onPress={(press) => {
                    if (!isLeftOver(press, cameAt.current)) onUndo();
                }}
            />
        </NoticeBar>
    );
}

function NoticeBar({ text, lines, children }: { text: string; lines?: number; children?: ReactNode }) {
    return (
        <VoicePanel style={[styles.bar, !!children && styles.withButton]}>
            <Text numberOfLines={lines} style={[voiceStyles.small, styles.text, !children && styles.centred]}>
                {text}
            </Text>
            {children}
        </VoicePanel>
    );
}

const styles = StyleSheet.create({
    bar: { flexDirection: 'row', alignItems: 'center' },
    withButton: { paddingRight: 2 },
    text: { flex: 1, paddingVertical: 10 },
    centred: { textAlign: 'center' },
});
