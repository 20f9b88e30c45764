import type { ReactNode } from 'react';
import { StyleSheet } from 'react-native-unistyles';
import { Text } from '@/components/kit/Text';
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

export function VoiceUndoBar({ text, onUndo }: { text: string; onUndo: () => void }) {
    const letters = Array.from(text.slice(0, 2 * SHOWN_LETTERS + 2));
    const start = letters.length > SHOWN_LETTERS ? `${letters.slice(0, SHOWN_LETTERS).join('')}…` : text;
    return (
        <NoticeBar text={t('voiceCommand.pendingToast', { text: start })} lines={1}>
            <VoiceButton look="link" label={t('voiceCommand.undo')} onPress={onUndo} />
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
