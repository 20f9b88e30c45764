import { useEffect, useState } from 'react';
import { useStore } from 'zustand';
import { useIsInBackground } from '@/hooks/useIsInBackground';
import { createAudioPlayer } from '@/platform/media/audioPlayer';
import { files } from '@/platform/storage/files';
import { storage } from '@/sync/storage/storage';
import { microphoneInUse } from '@/sync/voice/microphoneUse';
import { ResultVoicePlayer } from '@/sync/voice/resultVoicePlayer';
import type { ResultVoiceState } from '@/wire/resultVoice';

export function useVoiceResultPlayer({
    resultVoice,
    sessionReady,
}: {
    resultVoice: ResultVoiceState | null;
    sessionReady: boolean;
}) {
    const [player] = useState(() => new ResultVoicePlayer(files, createAudioPlayer));
    const isHeard = useStore(microphoneInUse);
    const isInBackground = useIsInBackground();
    useEffect(() => {
        // A phone that slept hears of a result only once it is unlocked, perhaps in a meeting.
        const { settings, isCatchingUp } = storage.getState();
        if (sessionReady) player.show(resultVoice, settings.voiceResultAutoplay && !isCatchingUp);
        // The sound ends where nobody could stop it: without its card, and on a locked phone. The phone silences an app
        // only in the moment in which it is left, not a sound that begins later. And an open microphone would record
        // the sound together with the user's words.
        if (!sessionReady || !resultVoice || isHeard || isInBackground) player.pause();
    }, [player, resultVoice, sessionReady, isHeard, isInBackground]);
    useEffect(() => player.release, [player]);
    return { playback: useStore(player.playback), play: isHeard ? undefined : player.play, pause: player.pause };
}
