import { useEffect, useLayoutEffect, useState } from 'react';
import { useStore } from 'zustand';
import { encodeBase64 } from '@/encryption/base64';
import { appLifecycle } from '@/platform/app/appLifecycle';
import { random } from '@/platform/cryptography/random';
import { hapticsLight } from '@/platform/input/haptics';
import { microphone } from '@/platform/media/microphone';
import { files } from '@/platform/storage/files';
import { apiSocket } from '@/sync/relay/socket/apiSocket';
import { isMachineOnline } from '@/sync/sessions/sessionState';
import { storage } from '@/sync/storage/storage';
import { copyHeldSpeech } from '@/sync/voice/heldSpeech';
import { requestMicrophonePermission } from '@/sync/voice/microphonePermissions';
import { VoiceCommand, type VoiceCommandServices } from '@/sync/voice/voiceCommand';
import { systemClock } from '@/utils/async/time';
import { ownEntry } from '@/utils/values/ownEntry';
import { isPutAway } from './isPutAway';

/** A computer that changes its network is back in a moment. For so long it is waited for. */
const AWAY_MS = 20_000;

function isAway(machineId: string): boolean {
    const machine = ownEntry(storage.getState().machines, machineId);
    return machine !== undefined && !isMachineOnline(machine);
}

/** Until the computer is there, or it is not worth waiting any more. */
function untilThere(machineId: string): Promise<void> {
    if (!isAway(machineId)) return Promise.resolve();
    return new Promise((resolve) => {
        const end = () => {
            stopListening();
            clearTimeout(timer);
            resolve();
        };
        const stopListening = storage.subscribe(() => isAway(machineId) || end());
        const timer = setTimeout(end, AWAY_MS);
    });
}

/** A phone that lets the app sleep cuts the line as well, and the app may learn of it only after the call has failed. */
function watchLine(machineId: string) {
    const isCut = () => storage.getState().socketStatus !== 'connected' || isPutAway() || isAway(machineId);
    let wasCut = isCut();
    const notice = () => {
        wasCut ||= isCut();
    };
    const listeners = [storage.subscribe(notice), appLifecycle.subscribe(notice)];
    return {
        wasCut: () => wasCut,
        end: () => {
            for (const stopListening of listeners) stopListening();
        },
    };
}

type Reports = Pick<VoiceCommandServices, 'onHeard' | 'onFailed'>;

function createCommand(reports: Reports) {
    const recorder = microphone.createRecorder();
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
}

/** Hold to talk, for the session that a view shows. The functions of the first render serve to the end, and beyond it. */
export function useVoiceCommand({ machineId, sessionId, onHeard, onFailed }: Shown) {
    const [{ recorder, command }] = useState(() => createCommand({ onHeard, onFailed }));
    useLayoutEffect(() => command.aimAt(machineId, sessionId), [command, machineId, sessionId]);
    useEffect(() => {
        // The phone would take the recording up again on its return. A start is left alone: its permission dialog, too,
        // sends the app to the background.
        const endUnseen = () => {
            if (command.state.getState().status === 'recording' && isPutAway()) command.releaseMic();
        };
        const listeners = [appLifecycle.subscribe(endUnseen), command.state.subscribe(endUnseen)];
        return () => {
            for (const stopListening of listeners) stopListening();
            command.releaseMic();
        };
    }, [command]);
    const { startRecording, startByItself, loseFinger, dropUnheld, releaseMic, cancelRecording, reset } = command;
    const steps = { startRecording, startByItself, loseFinger, dropUnheld, releaseMic, cancelRecording, reset };
    return { ...useStore(command.state), recorder, ...steps };
}
