import { useEffect, useLayoutEffect, useRef } from 'react';
import type { VoiceProps } from '@/components/composer/agentInputProps';
import { isPhoneComposer } from '@/components/composer/composerMetrics';
import { useLayoutDimensions } from '@/components/kit/dimensions/useLayoutDimensions';
import { useBriefly } from '@/hooks/useBriefly';
import { useIsInBackground } from '@/hooks/useIsInBackground';
import { tellFailure } from '@/modal/tellFailure';
import { hapticsLight } from '@/platform/input/haptics';
import { consumeVoiceAutostart } from '@/sync/newSession/voiceAutostart';
import type { Session } from '@/sync/records';
import { sync } from '@/sync/sync';
import { t } from '@/text/t';
import { isPutAway } from './isPutAway';
import { tellLostSpeech } from './tellLostSpeech';
import { useSpokenWords } from './useSpokenWords';
import { useVoiceCommand } from './useVoiceCommand';
import { useVoiceExecConfirm } from './useVoiceExecConfirm';

const TAP_HINT_MS = 2_000;

const send = (sessionId: string, text: string) => sync.sendMessage(sessionId, text, { source: 'chat' });

export type SessionVoice = ReturnType<typeof useSessionVoice>;

/** All of speaking to one session: the microphone, the way of a transcript, and the gate. */
export function useSessionVoice(session: Session | null, view: { active: boolean; embedded: boolean }) {
    const { active, embedded } = view;
    const machineId = session?.metadata?.machineId ?? null;
    const sessionId = session?.id ?? null;
    const canTalk = session?.presence === 'online' && !embedded;
    const latest = useRef(false);
    useLayoutEffect(() => {
        latest.current = active;
        return () => {
            latest.current = false;
        };
    }, [active]);
    const isInFront = () => latest.current;
    const gate = useVoiceExecConfirm({ machineId, send, isInFront: active && !embedded });
    const words = useSpokenWords(gate.gateSubmit, isInFront, active);
    const command = useVoiceCommand({
        machineId,
        sessionId,
        onHeard: words.hear,
        onFailed: (errorKey, lostIn) => {
            if (!lostIn || (isInFront() && !isPutAway())) tellFailure(t(`voiceCommand.${errorKey}`));
            else void tellLostSpeech(errorKey, lostIn);
        },
    });
    const [isHintOn, showHint] = useBriefly(TAP_HINT_MS);
    const { status, isHeld, startByItself, releaseMic } = command;

    // Where nobody sees it, or its button has gone with the connection, a recording ends as if the finger had lifted.
    const canRecord = active && canTalk;
    useEffect(() => {
        if (!canRecord) releaseMic();
    }, [canRecord, releaseMic]);
    const hasHeldButton = isPhoneComposer(useLayoutDimensions().width);
    useEffect(() => {
        if (!hasHeldButton) command.loseFinger();
    }, [hasHeldButton, command.loseFinger]);

    // The session may open after its user has turned to another app.
    const isSeen = !useIsInBackground() && active;
    const hasAskedForAutostart = useRef(false);
    const hasWritten = useRef(false);
    useEffect(() => {
        if (hasAskedForAutostart.current || !isSeen || !canTalk || status !== 'idle') return;
        hasAskedForAutostart.current = true;
        if (consumeVoiceAutostart(machineId) && !hasWritten.current) startByItself();
    }, [isSeen, canTalk, status, machineId, startByItself]);
    /** A text or a picture has come into the composer. */
    const onContent = () => {
        hasWritten.current = true;
        command.dropUnheld();
    };

    const microphone: VoiceProps | undefined = canTalk
        ? {
              onMicPress: () => {
                  // A browser tells of a tap that has ended a recording only afterwards.
                  if (status !== 'idle') return;
                  hapticsLight();
                  showHint();
              },
              onMicLongPress: command.startRecording,
              onMicRelease: releaseMic,
              onMicCancel: command.cancelRecording,
              isVoiceCommandRecording: status === 'recording',
              isRecordingUnheld: status === 'recording' && !isHeld,
              isVoiceCommandSending: status === 'sending',
          }
        : undefined;
    return { command, gate, words, microphone, onContent, showsTapHint: isHintOn && status === 'idle' };
}
