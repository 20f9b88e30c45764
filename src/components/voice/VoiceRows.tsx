import { SaidByCards } from './SaidByCards';
import { useCardRoom } from './useCardRoom';
import type { SessionVoice } from './useSessionVoice';
import { VoiceCommandConfirmCard } from './VoiceCommandConfirmCard';
import { VoiceExecConfirmCard } from './VoiceExecConfirmCard';
import { VoiceTapHintBar, VoiceUndoBar, VoiceWaitingModelBar } from './VoiceNoticeBars';
import { VoiceRecordingBar } from './VoiceRecordingBar';

/** What goes on by itself. */
export function VoiceBars({ voice: { command, road, showsTapHint } }: { voice: SessionVoice }) {
    return (
        <>
            {command.status === 'recording' ? (
                <VoiceRecordingBar seconds={command.recordingSeconds} recorder={command.recorder} />
            ) : null}
            {command.status === 'waitingModel' ? <VoiceWaitingModelBar onCancel={command.reset} /> : null}
            {showsTapHint ? <VoiceTapHintBar /> : null}
            {road.heldText ? <VoiceUndoBar text={road.heldText} onUndo={road.undo} /> : null}
        </>
    );
}

/** What waits for the person. `onEdit` takes an instruction that was withdrawn from the gate. */
export function VoiceCards({
    voice: { command, road, gate },
    headerBottom,
    onEdit,
}: {
    voice: SessionVoice;
    /** Where the header and its tabs end. */
    headerBottom: number;
    onEdit: (text: string) => void;
}) {
    const { pending, terminal, remainingSeconds, submitting } = gate;
    const room = useCardRoom(headerBottom);
    return (
        <>
            <SaidByCards road={road} pending={pending} terminal={terminal} />
            {road.textToCheck ? (
                <VoiceCommandConfirmCard
                    key={road.textToCheck}
                    text={road.textToCheck}
                    requiresUserCheck={command.requiresUserCheck}
                    isLow={room.isLow}
                    sendState={road.sendState}
                    onSend={road.sendConfirmed}
                    onDiscard={command.reset}
                />
            ) : null}
            <VoiceExecConfirmCard
                {...{ pending, terminal, remainingSeconds, submitting, room }}
                onDecision={gate.respondDecision}
                onModify={() => pending && gate.modifyInstruction() && onEdit(pending.text)}
                onRetrySend={gate.retrySend}
                onDismissTerminal={gate.dismissTerminal}
            />
        </>
    );
}
