import { useEffect, useLayoutEffect, useState } from 'react';
import { useStore } from 'zustand';
import { encodeBase64 } from '@/encryption/base64';
import { appLifecycle } from '@/platform/app/appLifecycle';
import { random } from '@/platform/cryptography/random';
import { hapticsLight } from '@/platform/input/haptics';
import { microphone } from '@/platform/media/microphone';
import { files } from '@/platform/storage/files';
import { apiSocket } from '@/sync/relay/socket/apiSocket';
import { untilThere, watchLine } from '@/sync/voice/computerLine';
import { copyHeldSpeech } from '@/sync/voice/heldSpeech';
import { isPutAway } from '@/sync/voice/isPutAway';
import { requestMicrophonePermission } from '@/sync/voice/microphonePermissions';
import { watchUse } from '@/sync/voice/microphoneUse';
import { VoiceCommand, type VoiceCommandServices } from '@/sync/voice/voiceCommand';
import { systemClock } from '@/utils/async/time';

type Reports = Pick<VoiceCommandServices, 'onHeard' | 'onFailed'>;

function createCommand(reports: Reports) {
    const recorder = watchUse(microphone.createRecorder());
    const command = new VoiceCommand({
        clock: systemClock,
        recorder,
        requestPermission: requestMicrophonePermission,
        readBase64: async (file) => encodeBase64(await files.read(file)),
        deleteFile: (file) => void files.delete(file).catch(() => {}),
        call: async (machineId, method, payload) => {
            await untilThere(machineId);
            return apiSocket.machineRPC(machineId, method, payload);
        },
        watchLine,
        newId: () => random.uuid(),
        onNearingLimit: hapticsLight,
        ...reports,
    });
    copyHeldSpeech(command.state, ({ unwritten }) => unwritten);
    return { recorder, command };
}

interface Shown extends Reports {
    machineId: string | null;
    sessionId: string | null;
    /** The session is in front, and has the microphone's button. */
    canRecord: boolean;
}

/**
 * Hold to talk, for the session that a view shows. `onHeard` and `onFailed` are only read on the first render, and may
 * still be called after the view was unmounted.
 */
export function useVoiceCommand({ machineId, sessionId, canRecord, onHeard, onFailed }: Shown) {
    const [{ recorder, command }] = useState(() => createCommand({ onHeard, onFailed }));
    useLayoutEffect(() => command.aimAt(machineId, sessionId), [command, machineId, sessionId]);
    useEffect(() => {
        // Otherwise the phone would continue the recording when the app comes back. A start is left alone, since its
        // permission dialog also sends the app to the background.
        const look = () => {
            if (command.state.getState().status === 'recording' && isPutAway()) command.endUnseen();
        };
        const listeners = [appLifecycle.subscribe(look), command.state.subscribe(look)];
        return () => {
            for (const stopListening of listeners) stopListening();
            command.endUnseen();
        };
    }, [command]);
    // Ends the recording when the microphone's button disappears, for example because the connection is lost.
    useEffect(() => {
        if (!canRecord) command.endUnseen();
    }, [command, canRecord]);
    const { startRecording, startByItself, loseFinger, dropUnheld, releaseMic, cancelRecording, reset } = command;
    const steps = { startRecording, startByItself, loseFinger, dropUnheld, releaseMic, cancelRecording, reset };
    return { ...useStore(command.state), recorder, ...steps };
}
