import { useEffect, useLayoutEffect, useRef } from 'react';
import type { VoiceProps } from '@/components/composer/agentInputProps';
import { isPhoneComposer } from '@/components/composer/composerMetrics';
import { useLayoutDimensions } from '@/components/kit/dimensions/useLayoutDimensions';
import { useBriefly } from '@/hooks/useBriefly';
import { useIsInBackground } from '@/hooks/useIsInBackground';
import { tellFailure } from '@/modal/tellFailure';
import { hapticsLight } from '@/platform/input/haptics';
import { consumeVoiceAutostart, disarmVoiceAutostart } from '@/sync/newSession/voiceAutostart';
import type { Session } from '@/sync/records';
import { sync } from '@/sync/sync';
import { isPutAway } from '@/sync/voice/isPutAway';
import { t } from '@/text/t';
import { tellLostSpeech } from './tellLostSpeech';
import { useSpokenWords } from './useSpokenWords';
import { useVoiceCommand } from './useVoiceCommand';
import { useVoiceExecConfirm } from './useVoiceExecConfirm';

const TAP_HINT_MS = 2_000;

export type SessionVoice = ReturnType<typeof useSessionVoice>;

interface View {
    active: boolean;
    embedded: boolean;
    /** Called when spoken words are sent to the session that is shown here. */
    onSend: () => void;
}

/**
 * Everything that belongs to speaking to one session: the microphone, what becomes of the heard words, and the gate.
 */
export function useSessionVoice(session: Session | null, { active, embedded, onSend }: View) {
    const machineId = session?.metadata?.machineId ?? null;
    const sessionId = session?.id ?? null;
    const canTalk = session?.presence === 'online' && !embedded;
    /** Null unless the session is in front. */
    const seen = useRef<{ sessionId: string | null; onSend: () => void }>(null);
    useLayoutEffect(() => {
        seen.current = active ? { sessionId, onSend } : null;
        return () => {
            seen.current = null;
        };
    }, [active, sessionId, onSend]);
    const isInFront = () => seen.current !== null;
    const send = (to: string, text: string) => {
        if (seen.current?.sessionId === to) seen.current.onSend();
        return sync.sendMessage(to, text, { source: 'chat' });
    };
    const gate = useVoiceExecConfirm({ machineId, send, isInFront: active && !embedded });
    const words = useSpokenWords(gate.gateSubmit, isInFront, active);
    const command = useVoiceCommand({
        machineId,
        sessionId,
        canRecord: active && canTalk,
        onHeard: words.hear,
        onFailed: (errorKey, lostIn) => {
            if (!lostIn || (isInFront() && !isPutAway())) tellFailure(t(`voiceCommand.${errorKey}`));
            else void tellLostSpeech(errorKey, lostIn);
        },
    });
    const [isHintOn, showHint] = useBriefly(TAP_HINT_MS);
    const { status, isHeld, startByItself } = command;

    const hasHeldButton = isPhoneComposer(useLayoutDimensions().width);
    useEffect(() => {
        if (!hasHeldButton) command.loseFinger();
    }, [hasHeldButton, command.loseFinger]);

    // A session that was started by voice begins to record by itself as soon as it can. If the user leaves it before
    // that, the next session must not begin to record in its place.
    useEffect(() => (active ? disarmVoiceAutostart : undefined), [active]);
    // When the session opens, the user may already have turned to another app.
    const isSeen = !useIsInBackground() && active;
    const hasAskedForAutostart = useRef(false);
    const hasWritten = useRef(false);
    useEffect(() => {
        if (hasAskedForAutostart.current || !isSeen || !canTalk || status !== 'idle') return;
        hasAskedForAutostart.current = true;
        if (consumeVoiceAutostart(machineId) && !hasWritten.current) startByItself();
    }, [isSeen, canTalk, status, machineId, startByItself]);
    /** Called when a text or a picture has come into the composer. A recording that no finger holds then ends. */
    const onContent = () => {
        hasWritten.current = true;
        command.dropUnheld();
    };

    const microphone: VoiceProps | undefined = canTalk
        ? {
              onMicPress: () => {
                  // In a browser, the tap that ends a recording is also reported as a press, a moment later.
                  if (status !== 'idle') return;
                  hapticsLight();
                  showHint();
              },
              onMicLongPress: command.startRecording,
              onMicRelease: command.releaseMic,
              onMicCancel: command.cancelRecording,
              isVoiceCommandRecording: status === 'recording',
              isRecordingUnheld: status === 'recording' && !isHeld,
              isVoiceCommandSending: status === 'sending',
          }
        : undefined;
    return { command, gate, words, microphone, onContent, showsTapHint: isHintOn && status === 'idle' };
}
