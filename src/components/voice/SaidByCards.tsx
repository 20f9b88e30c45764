import { LiveRegion } from '@/components/kit/LiveRegion';
import { Text } from '@/components/kit/Text';
import { ruleIdToWordKey, terminalKindToNoticeKey } from '@/sync/voice/gateRecords';
import type { CheckedWords } from '@/sync/voice/spokenWords';
import type { VoiceGateState } from '@/sync/voice/voiceGate';
import { t } from '@/text/t';

interface Props extends Pick<VoiceGateState, 'pending' | 'terminal'> {
    toCheck: CheckedWords | null;
}

/**
 * The words of the voice cards in a live region, which a screen reader reads by itself. The region is separate from the
 * cards, since the reader should read neither the letters that are typed into a card nor its countdown.
 */
export function SaidByCards(props: Props) {
    const words = describe(props).join('\n');
    return <LiveRegion isOutOfSight>{words ? <Text>{words}</Text> : null}</LiveRegion>;
}

function describe({ toCheck, pending, terminal }: Props): string[] {
    if (toCheck) {
        const failure = toCheck.sendState === 'failed' ? [t('voiceCommand.errorSendFailed')] : [];
        return [t('voiceCommand.confirmTitle'), toCheck.text, ...failure];
    }
    if (terminal) return [t('voiceConfirm.title'), t(`voiceConfirm.${terminalKindToNoticeKey(terminal.kind)}`)];
    if (!pending) return [];
    const { summary, ruleId, detail } = pending;
    const words = t(`voiceConfirm.ruleWords.${ruleIdToWordKey(ruleId)}`);
    return [
        t('voiceConfirm.title'),
        (summary || t('voiceConfirm.destructiveBadge')).slice(0, LONGEST_PART),
        t('voiceConfirm.reasonWhy', { words }),
        detail.slice(0, LONGEST_PART),
    ];
}

/** How much of a text is read out. Nobody listens to more before they answer. */
const LONGEST_PART = 1_000;
