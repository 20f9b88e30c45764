import { useEffect, useState } from 'react';
import { useStore } from 'zustand';
import { createAudioPlayer } from '@/platform/media/audioPlayer';
import { files } from '@/platform/storage/files';
import { storage } from '@/sync/storage/storage';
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
    useEffect(() => {
        if (sessionReady) player.show(resultVoice, storage.getState().settings.voiceResultAutoplay);
        // Without its card nobody could stop it.
        if (!sessionReady || !resultVoice) player.pause();
    }, [player, resultVoice, sessionReady]);
    useEffect(() => player.release, [player]);
    return { playback: useStore(player.playback), play: player.play, pause: player.pause };
}
