import {
    AudioModule,
    type AudioRecorder,
    getRecordingPermissionsAsync,
    requestRecordingPermissionsAsync,
    setAudioModeAsync,
} from 'expo-audio';
import type { Microphone, Recorder } from './microphone.types';

/**
 * A format that computers accept, and small enough to be sent within the time limit of a call on a slow line: 30
 * seconds take 120 KB. The native side reads Android's own options from the top level, too.
 */
const options = {
    extension: '.m4a',
    outputFormat: 'mpeg4',
    audioEncoder: 'aac',
    sampleRate: 44_100,
    numberOfChannels: 1,
    bitRate: 32_000,
    isMeteringEnabled: true,
    audioSource: 'voice_recognition',
};

function createRecorder(): Recorder {
    let native: AudioRecorder | null = null;
    return {
        prepare: async (onBroken) => {
            const recorder = native ?? new AudioModule.AudioRecorder(options);
            native = recorder;
            recorder.addListener('recordingStatusUpdate', ({ hasError }) => {
                // An error while stopping is reported here, too.
                if (hasError && native === recorder) onBroken();
            });
            await recorder.prepareToRecordAsync();
        },
        record: () => native?.record(),
        stop: async () => {
            const stopped = native;
            if (!stopped) return null;
            native = null;
            try {
                await stopped.stop();
                return stopped.uri || null;
            } finally {
                stopped.release();
            }
        },
        level: () => native?.getStatus().metering,
    };
}

export const microphone: Microphone = {
    permission: () => getRecordingPermissionsAsync(),
    requestPermission: async () => {
        // A request opens a window of the system even for a permission that is granted, which would end the press of
        // the held button.
        const known = await getRecordingPermissionsAsync();
        const permission = known.granted ? known : await requestRecordingPermissionsAsync();
        if (permission.granted) await setAudioModeAsync({ allowsRecording: true, playsInSilentMode: true });
        return permission;
    },
    createRecorder,
};
