/*
 * Shows spoken words in a field where the person can correct them before sending or discarding
 * them. The card keeps the edited text itself and reports each change through `onEdit`. `onSend`
 * carries no text, so the parent has to hold what was last reported. The parent's `sendState`
 * locks the field and both buttons during sending, and turns the send button into a retry after a
 * failure.
 */
import { useLayoutEffect, useRef, useState } from 'react';
import { TextInput, View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { useDecision } from '@/components/kit/decision/useDecision';
import { halfLineWindow } from '@/components/kit/halfLineWindow';
import { Text } from '@/components/kit/Text';
import { Typography } from '@/constants/Typography';
import { growField } from '@/platform/input/fieldGrowth';
import { showFieldEnd } from '@/platform/input/showFieldEnd';
import { whenMounted } from '@/platform/screen/whenMounted';
import type { CheckedWords } from '@/sync/voice/spokenWords';
import { t } from '@/text/t';
import type { CardRoom } from './useCardRoom';
import { VoiceButton, VoicePanel, voiceStyles } from './voiceParts';

interface Props {
    /** Only read on the first render: from then on, the user may edit the text. */
    text: string;
    /**
     * Scrolls the field to its end, where new words were added. If a long text looked as before, the speaker would say
     * them again.
     */
    startsAtEnd: boolean;
    /**
     * Adds a warning line and a thicker border, but does not change what can be pressed.
     */
    requiresUserCheck: boolean;
    sendState: CheckedWords['sendState'];
    room: CardRoom;
    /**
     * True when the field gets the focus, false when it loses it.
     */
    onCorrecting: (isCorrecting: boolean) => void;
    onEdit: (text: string) => void;
    /**
     * Also called for a retry after a failure.
     */
    onSend: () => void;
    onDiscard: () => void;
}

/**
 * Line height of the field and the unit of its greatest height, so both change together.
 */
const LINE = 24;
/** The card's title and buttons. */
const BESIDE_WORDS = 104;

export function VoiceCommandConfirmCard({
    text,
    startsAtEnd,
    requiresUserCheck,
    sendState,
    room: { height, isLow },
    onCorrecting,
    onEdit,
    onSend,
    onDiscard,
}: Props) {
    // A later `text` does not reach the field. To show other words, the parent has to mount the
    // card anew, for example with another key.
    const [edited, setEdited] = useState(text);
    const { isNew, whenMeant } = useDecision(text);
    const isSending = sendState === 'sending';
    const hasFailed = sendState === 'failed';
    const field = useRef<TextInput>(null);
    // On a low screen two lines, 48. Otherwise at most six lines, 144, or what the title and
    // buttons leave: a height of 200 gives 96, a height of 300 gives 144.
    const most = isLow ? 2 * LINE : Math.min(6 * LINE, height - BESIDE_WORDS);
    // Has no dependency list on purpose: each keystroke renders again and may change the height
    // that the text needs.
    useLayoutEffect(() => growField(field.current));
    useLayoutEffect(() => {
        // The ref is read inside the callback, because the field may be gone by the time it runs.
        if (startsAtEnd) whenMounted(() => field.current && showFieldEnd(field.current, text));
    }, [startsAtEnd, text]);
    // Later styles win: `unsure` replaces the hairline border of `card`, and `lowCard` puts the
    // buttons beside the words instead of below them.
    return (
        <VoicePanel style={[styles.card, requiresUserCheck && styles.unsure, isLow && styles.lowCard]}>
            <View style={isLow ? styles.lowWords : styles.words}>
                <Text style={voiceStyles.small}>{t('voiceCommand.confirmTitle')}</Text>
                {requiresUserCheck ? (
                    <Text style={[voiceStyles.small, voiceStyles.warning]}>{t('voiceCommand.lowConfidence')}</Text>
                ) : null}
                <TextInput
                    ref={field}
                    disableFullscreenUI
                    aria-label={t('voiceCommand.confirmTitle')}
                    multiline
                    editable={!isSending}
                    value={edited}
                    style={[styles.field, { maxHeight: halfLineWindow(most, LINE) }]}
                    onFocus={() => onCorrecting(true)}
                    onBlur={() => onCorrecting(false)}
                    onChangeText={(next) => {
                        // `edited` feeds the field and disables sending while the text is blank.
                        // The parent learns of the change only through `onEdit`.
                        setEdited(next);
                        onEdit(next);
                    }}
                />
                {hasFailed ? (
                    <Text style={[voiceStyles.small, voiceStyles.warning]}>{t('voiceCommand.errorSendFailed')}</Text>
                ) : null}
            </View>
            <View style={styles.buttons}>
                <VoiceButton
                    look="plain"
                    label={t('common.cancel')}
                    disabled={isSending}
                    isNew={isNew}
                    onPress={whenMeant(onDiscard)}
                />
                <VoiceButton
                    look="primary"
                    label={t(hasFailed ? 'voiceCommand.retry' : 'voiceCommand.send')}
                    disabled={isSending || edited.trim() === ''}
                    isNew={isNew}
                    isBusy={isSending}
                    style={isLow ? styles.lowSend : styles.send}
                    onPress={whenMeant(onSend)}
                />
            </View>
        </VoicePanel>
    );
}

const styles = StyleSheet.create((theme) => ({
    card: { gap: 8, paddingVertical: 12, borderWidth: StyleSheet.hairlineWidth, borderColor: theme.colors.divider },
    unsure: { borderWidth: 1.5, borderColor: theme.colors.textDestructive },
    field: {
        ...Typography.default('semiBold'),
        minHeight: 44,
        padding: 0,
        fontSize: 17,
        lineHeight: LINE,
        textAlignVertical: 'top',
        color: theme.colors.text,
        _web: { fieldSizing: 'content' },
    },
    buttons: { flexDirection: 'row', gap: 8 },
    send: { flex: 1 },
    words: { gap: 8 },
    lowCard: { flexDirection: 'row', alignItems: 'center', paddingVertical: 8 },
    lowWords: { flex: 1, gap: 2 },
    lowSend: { minWidth: 96 },
}));
