import {
    AudioModule,
    type AudioRecorder,
    getRecordingPermissionsAsync,
    requestRecordingPermissionsAsync,
    setAudioModeAsync,
} from 'expo-audio';
import type { Microphone, Recorder } from './microphone.types';

/**
 * What a computer takes, in a size that leaves a phone within the time of a call also where the line is slow: 30 seconds
 * are 120 KB. The native side reads Android's own options from the top level, too.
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
                // A stop that fails tells of it, too.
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
        // Asking opens the system's own window even for what is granted, which takes the held button from the finger.
        const known = await getRecordingPermissionsAsync();
        const permission = known.granted ? known : await requestRecordingPermissionsAsync();
        if (permission.granted) await setAudioModeAsync({ allowsRecording: true, playsInSilentMode: true });
        return permission;
    },
    createRecorder,
};
