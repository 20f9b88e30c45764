import { SaidByCards } from './SaidByCards';
import type { CardRoom } from './useCardRoom';
import type { SessionVoice } from './useSessionVoice';
import { VoiceCommandConfirmCard } from './VoiceCommandConfirmCard';
import { VoiceExecConfirmCard } from './VoiceExecConfirmCard';
import { VoiceTapHintBar, VoiceUndoBar, VoiceWaitingModelBar } from './VoiceNoticeBars';
import { VoiceRecordingBar } from './VoiceRecordingBar';

export function VoiceRecording({ voice: { command } }: { voice: SessionVoice }) {
    if (command.status !== 'recording') return null;
    return (
        <VoiceRecordingBar
            seconds={command.recordingSeconds}
            recorder={command.recorder}
            onCancel={command.isHeld ? undefined : command.cancelRecording}
        />
    );
}

/** Bars that go away by themselves. */
export function VoiceNotices({ voice: { command, words, showsTapHint } }: { voice: SessionVoice }) {
    return (
        <>
            {command.status === 'waitingModel' ? <VoiceWaitingModelBar onCancel={command.reset} /> : null}
            {showsTapHint ? <VoiceTapHintBar /> : null}
            {words.soon[0] ? <VoiceUndoBar words={words.soon[0]} onUndo={words.undo} /> : null}
        </>
    );
}

/** Cards that wait for the user. */
export function VoiceCards({
    voice: { words, gate },
    room,
    onCorrecting,
}: {
    voice: SessionVoice;
    room: CardRoom;
    /**
     * Called with the id of the heard words when the user begins to edit them, and with null when they have finished.
     */
    onCorrecting: (id: number | null) => void;
}) {
    const { pending, terminal, remainingSeconds, submitting } = gate;
    const gateCard = (
        <VoiceExecConfirmCard
            {...{ pending, terminal, remainingSeconds, submitting, room }}
            onDecision={gate.respondDecision}
            onModify={gate.modifyInstruction}
            onRetrySend={gate.retrySend}
            onDismissTerminal={gate.dismissTerminal}
        />
    );
    const isAsking = asksAtGate(gate) !== null;
    return (
        <>
            <SaidByCards toCheck={words.toCheck} pending={pending} terminal={terminal} />
            {/*
              A card that only tells something goes away by itself. It stands above the others, so that no button moves
              then.
            */}
            {isAsking ? null : gateCard}
            {words.toCheck ? (
                <VoiceCommandConfirmCard
                    key={words.toCheck.id}
                    text={words.toCheck.text}
                    startsAtEnd={words.toCheck.hasGoneOn}
                    requiresUserCheck={words.toCheck.isUnsure}
                    room={room}
                    sendState={words.toCheck.sendState}
                    onCorrecting={(isCorrecting) => onCorrecting(isCorrecting ? (words.toCheck?.id ?? null) : null)}
                    onEdit={words.edit}
                    onSend={words.sendChecked}
                    onDiscard={words.discard}
                />
            ) : null}
            {isAsking ? gateCard : null}
        </>
    );
}

/**
 * Identifies what the gate's card asks the user: whether to send an instruction, or whether to try again after it could
 * not be sent. Null if the card asks nothing.
 */
export const asksAtGate = ({ pending, terminal }: SessionVoice['gate']) =>
    pending?.ref ?? (terminal?.retry ? terminal : null);
