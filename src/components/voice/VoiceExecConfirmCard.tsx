/*
 * Draws the state of the voice gate in one of three forms: an open request with its countdown and
 * decision buttons, a command that could not be sent with cancel and retry, or another ending as a
 * faded notice without buttons. The card keeps no state of the request itself. Each press goes
 * through `whenMeant` to a callback of the parent, and the card changes when new props arrive. The
 * space in `room` decides how the parts are arranged.
 */
import { ScrollView, View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { useDecision } from '@/components/kit/decision/useDecision';
import { Icon } from '@/components/kit/Icon';
import { Text } from '@/components/kit/Text';
import { Typography } from '@/constants/Typography';
import { canShowSessionBypassButton, ruleIdToWordKey, terminalKindToNoticeKey } from '@/sync/voice/gateRecords';
import type { PendingConfirmation, VoiceGateState } from '@/sync/voice/voiceGate';
import { t } from '@/text/t';
import { markTurningSigns } from '@/utils/strings/markTurningSigns';
import type { VoiceGateDecision } from '@/wire/voice';
import type { CardRoom } from './useCardRoom';
import { VoiceButton, VoicePanel, voiceStyles } from './voiceParts';

interface Props extends VoiceGateState {
    /**
     * `height` limits the card before it scrolls, `isLow` sets text and buttons side by side, and
     * `isScarce` moves the instruction up.
     */
    room: CardRoom;
    /**
     * Gets 'approve_once', 'approve_session' or 'reject'. The session choice is offered only if
     * the pending request allows it.
     */
    onDecision: (decision: VoiceGateDecision) => void;
    /**
     * Kept apart from `onDecision`, since a wish to change the instruction is passed on without a
     * decision value.
     */
    onModify: () => void;
    /**
     * This and `onDismissTerminal` are reachable only while the ending is 'send-failed'.
     */
    onRetrySend: () => void;
    onDismissTerminal: () => void;
}

/** How much of an instruction is shown: well above the longest one that the gate accepts. */
const LONGEST_DETAIL = 10_000;
/**
 * The text is cut first, so `markTurningSigns` gets at most 10_000 characters. A missing text
 * counts as empty.
 */
const readable = (text = '') => markTurningSigns(text.slice(0, LONGEST_DETAIL));

/** The gate's question about a destructive instruction, and how it ended. */
export function VoiceExecConfirmCard(props: Props) {
    // `submitting` is true while a decision is on its way. It disables all the decision buttons,
    // and the approve button also shows as busy.
    const { pending, terminal, remainingSeconds, submitting: disabled, onDecision, room } = props;
    // A command that could not be sent asks again, with other buttons at the same place. So that counts as a new
    // question.
    const { isNew, whenMeant } = useDecision(pending?.ref ?? terminal?.kind ?? '');
    // Must stay below `useDecision`: React needs the same hooks in each render, also in those that
    // show nothing.
    if (!pending && !terminal) return null;
    // The one ending that still asks for something. It therefore gets the warning colour and two
    // buttons, and is not faded like the others.
    const isUnsent = terminal?.kind === 'send-failed';
    // Made once and placed at one of two spots below: before the request where room is scarce,
    // otherwise after it. While a request is pending its detail is shown, otherwise that of the
    // ending.
    const detail = <Text style={styles.detail}>{readable((pending ?? terminal)?.detail)}</Text>;
    // `over` comes last so that its border colour replaces that of `card`. The buttons are inside
    // the scrolled area, so when the card is not low, a long instruction has to be scrolled past
    // to reach them. `tabIndex` lets a keyboard focus the area in a browser and scroll it, and
    // `keyboardShouldPersistTaps` lets a button take the first tap while the screen keyboard is
    // open.
    return (
        <VoicePanel style={[styles.card, !pending && !isUnsent && styles.over]}>
            <ScrollView
                tabIndex={0}
                nestedScrollEnabled
                persistentScrollbar
                keyboardShouldPersistTaps="handled"
                style={{ maxHeight: room.height }}
                contentContainerStyle={[styles.content, room.isLow && styles.sideBySide]}
            >
                <View style={[styles.part, room.isLow && styles.half]}>
                    <Text style={voiceStyles.small}>{t('voiceConfirm.title')}</Text>
                    {terminal ? (
                        <Text style={[styles.notice, isUnsent && voiceStyles.warning]}>
                            {t(`voiceConfirm.${terminalKindToNoticeKey(terminal.kind)}`)}
                        </Text>
                    ) : null}
                    {room.isScarce ? detail : null}
                    {pending && !terminal ? <Request pending={pending} seconds={remainingSeconds} /> : null}
                    {room.isScarce ? null : detail}
                </View>
                {isUnsent ? (
                    <View style={styles.row}>
                        <VoiceButton
                            look="plain"
                            label={t('common.cancel')}
                            isNew={isNew}
                            onPress={whenMeant(props.onDismissTerminal)}
                        />
                        <VoiceButton
                            look="primary"
                            label={t('voiceCommand.retry')}
                            isNew={isNew}
                            style={styles.retry}
                            onPress={whenMeant(props.onRetrySend)}
                        />
                    </View>
                ) : null}
                {pending ? (
                    <View style={[styles.part, room.isLow && styles.half]}>
                        <VoiceButton
                            look="primary"
                            label={t('voiceConfirm.approveOnce')}
                            disabled={disabled}
                            isNew={isNew}
                            isBusy={disabled}
                            style={styles.decision}
                            onPress={whenMeant(() => onDecision('approve_once'))}
                        />
                        {canShowSessionBypassButton(pending.sessionBypassAllowed) ? (
                            <VoiceButton
                                look="plain"
                                label={t('voiceConfirm.approveSession')}
                                disabled={disabled}
                                isNew={isNew}
                                style={styles.decision}
                                onPress={whenMeant(() => onDecision('approve_session'))}
                            />
                        ) : null}
                        <VoiceButton
                            look="destructive"
                            label={t('voiceConfirm.reject')}
                            disabled={disabled}
                            isNew={isNew}
                            style={styles.decision}
                            onPress={whenMeant(() => onDecision('reject'))}
                        />
                        <VoiceButton
                            look="plain"
                            label={t('voiceConfirm.modify')}
                            hint={t('voiceConfirm.modifyHint')}
                            disabled={disabled}
                            isNew={isNew}
                            onPress={whenMeant(props.onModify)}
                        />
                    </View>
                ) : null}
            </ScrollView>
        </VoicePanel>
    );
}

/**
 * The summary, the reason and the time left. The card draws this only while there is no ending, so
 * the countdown disappears as soon as one arrives, whereas the detail stays.
 */
function Request({ pending: { summary, ruleId }, seconds }: { pending: PendingConfirmation; seconds: number }) {
    // Looked up in two steps: the rule gives the key of its own words, and these are then set into
    // the sentence of `reasonWhy`.
    const words = t(`voiceConfirm.ruleWords.${ruleIdToWordKey(ruleId)}`);
    // The summary is limited to three lines because the instruction itself has its own place in
    // the card. If the summary is empty, general words about a destructive action stand in for it.
    return (
        <>
            <View style={styles.request}>
                <View style={styles.badge}>
                    <Icon name="shield-half-outline" size={20} style={styles.danger} />
                </View>
                <View style={styles.words}>
                    <Text numberOfLines={3} style={styles.summary}>
                        {readable(summary) || t('voiceConfirm.destructiveBadge')}
                    </Text>
                    <Text style={[voiceStyles.small, styles.danger]}>{t('voiceConfirm.reasonWhy', { words })}</Text>
                </View>
            </View>
            <Text style={[voiceStyles.small, voiceStyles.digits, styles.countdown]}>
                {t('voiceConfirm.remaining', { seconds })}
            </Text>
        </>
    );
}

/**
 * Several styles are meant to be laid over others and must come later in the style arrays: `half`
 * narrows the gap of `part` from 8 to 2, and `sideBySide` lowers the padding of `content` from 12
 * to 8. The badge is a circle because its radius of 18 is half its width of 36.
 */
const styles = StyleSheet.create((theme) => ({
    card: { borderWidth: 1.5, borderColor: theme.colors.textDestructive },
    over: { opacity: 0.6, borderColor: theme.colors.divider },
    content: { gap: 8, paddingVertical: 12 },
    sideBySide: { flexDirection: 'row', alignItems: 'flex-start', paddingVertical: 8 },
    part: { gap: 8 },
    half: { flex: 1, gap: 2 },
    notice: { ...Typography.default('semiBold'), fontSize: 14, color: theme.colors.textSecondary },
    detail: { fontSize: 15, lineHeight: 21, color: theme.colors.text },
    row: { flexDirection: 'row', justifyContent: 'flex-end', gap: 8 },
    retry: { minWidth: 72 },
    decision: { minHeight: 48 },
    request: { flexDirection: 'row', alignItems: 'center', gap: 10 },
    badge: {
        width: 36,
        height: 36,
        alignItems: 'center',
        justifyContent: 'center',
        borderRadius: 18,
        backgroundColor: 'rgba(255, 59, 48, 0.12)',
    },
    danger: { color: theme.colors.textDestructive },
    words: { flex: 1, gap: 2 },
    summary: { ...Typography.default('semiBold'), fontSize: 16, color: theme.colors.text },
    countdown: { textAlign: 'center' },
}));
