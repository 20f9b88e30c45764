import { useEffect, useLayoutEffect, useState } from 'react';
import { useStore } from 'zustand';
import { encodeBase64 } from '@/encryption/base64';
import { appLifecycle } from '@/platform/app/appLifecycle';
import { random } from '@/platform/cryptography/random';
import { hapticsLight } from '@/platform/input/haptics';
import { microphone } from '@/platform/media/microphone';
import { files } from '@/platform/storage/files';
import { apiSocket } from '@/sync/relay/socket/apiSocket';
import { requestMicrophonePermission } from '@/sync/voice/microphonePermissions';
import { VoiceCommand } from '@/sync/voice/voiceCommand';
import { systemClock } from '@/utils/async/time';

function createCommand() {
    const recorder = microphone.createRecorder();
    const command = new VoiceCommand({
        clock: systemClock,
        recorder,
        requestPermission: requestMicrophonePermission,
        readBase64: async (file) => encodeBase64(await files.read(file)),
        deleteFile: (file) => void files.delete(file).catch(() => {}),
        call: (...call) => apiSocket.machineRPC(...call),
        newId: () => random.uuid(),
        onNearingLimit: hapticsLight,
    });
    return { recorder, command };
}

/** Hold to talk, for the session that a view shows. */
export function useVoiceCommand({ machineId, sessionId }: { machineId: string | null; sessionId: string | null }) {
    const [{ recorder, command }] = useState(createCommand);
    useLayoutEffect(() => command.aimAt(machineId, sessionId), [command, machineId, sessionId]);
    useEffect(() => {
        // The phone would take the recording up again on its return. A start is left alone: its permission dialog, too,
        // sends the app to the background.
        const dropUnseen = () => {
            const isRecording = command.state.getState().status === 'recording';
            if (isRecording && appLifecycle.current() === 'background') command.reset();
        };
        const listeners = [appLifecycle.subscribe(dropUnseen), command.state.subscribe(dropUnseen)];
        return () => {
            for (const stopListening of listeners) stopListening();
            command.reset();
        };
    }, [command]);
    const { startRecording, startByItself, loseFinger, dropUnheld, releaseMic, cancelRecording, reset } = command;
    const steps = { startRecording, startByItself, loseFinger, dropUnheld, releaseMic, cancelRecording, reset };
    return { ...useStore(command.state), recorder, ...steps };
}
