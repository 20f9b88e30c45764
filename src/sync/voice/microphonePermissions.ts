/*
 * Asks for the microphone permission or looks it up, and turns a rejected promise into a logged
 * refusal, so callers get an answer either way.
 */
import { microphone } from '@/platform/media/microphone';
import type { MicrophonePermission } from '@/platform/media/microphone.types';

async function orRefused(answer: Promise<MicrophonePermission>, complaint: string): Promise<MicrophonePermission> {
    try {
        const { granted, canAskAgain } = await answer;
        return { granted, canAskAgain };
    } catch (error) {
        console.error(complaint, error);
        // Here canAskAgain stays undefined, as nothing is known about it.
        return { granted: false };
    }
}

export const requestMicrophonePermission = () =>
    orRefused(microphone.requestPermission(), 'Error requesting microphone permission:');

export const checkMicrophonePermission = () =>
    orRefused(microphone.permission(), 'Error checking microphone permission:');
