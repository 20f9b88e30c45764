import { expect, it, vi } from 'vitest';

/**
 * Plays the phone: it silences other apps before a player begins, and lets them go on when a player that it knows
 * stops.
 */
const phone = vi.hoisted(() => ({
    othersSound: true,
    isBroken: false,
    known: new Set<object>(),
    tell: (_status: object) => {},
    endCall: () => {},
}));

vi.mock('expo-audio', () => ({
    setIsAudioActiveAsync: async (isActive: boolean) => {
        if (!isActive) phone.othersSound = true;
    },
    createAudioPlayer: () => {
        let isPlaying = false;
        const player = {
            addListener: (_: string, listener: (status: object) => void) => {
                phone.tell = listener;
                return { remove: () => {} };
            },
            play: () => {
                phone.othersSound = false;
                isPlaying = !phone.isBroken;
                phone.tell(phone.isBroken ? { error: 'Source error' } : { playing: true });
            },
            pause: () => {
                if (isPlaying && phone.known.has(player)) phone.othersSound = true;
                isPlaying = false;
            },
            remove: () => phone.known.delete(player),
            release: () => {},
        };
        phone.known.add(player);
        phone.endCall = player.play;
        return player;
    },
}));

it('stays paused after a call, and lets the music go on that it has silenced, also for a clip that cannot be played', async () => {
    // With ".ts" it is the phone's file. Otherwise tests get the browser's.
    const { createAudioPlayer } = await import('./audioPlayer.ts');
    const failure = vi.fn();
    const player = createAudioPlayer('file:///clip', { end: () => {}, failure });
    await player.play();
    expect(phone.othersSound).toBe(false);
    player.pause();
    phone.endCall();
    expect(phone.othersSound).toBe(true);
    await player.play();
    expect(phone.othersSound).toBe(false);
    player.release();
    expect([phone.othersSound, phone.known.size]).toEqual([true, 0]);

    phone.isBroken = true;
    await createAudioPlayer('file:///broken', { end: () => {}, failure }).play();
    expect([phone.othersSound, failure.mock.calls]).toEqual([true, [['Source error']]]);
});
