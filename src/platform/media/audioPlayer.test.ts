import { beforeEach, expect, it, vi } from 'vitest';

interface Player {
    at: number;
    isPlaying: boolean;
    /** The phone has stopped it, and lets it go on later. */
    isInterrupted: boolean;
    tell(status: object): void;
    play(): void;
    pause(): void;
}

/**
 * Plays the phone: it silences other apps before a player begins, and lets them go on when a player that it knows
 * stops. It stops all players for a call and when the app leaves the screen, and lets them go on afterwards.
 */
const phone = vi.hoisted(() => ({
    othersSound: true,
    isBroken: false,
    known: new Set<Player>(),
    interrupt: () => {
        for (const player of phone.known) {
            if (!player.isPlaying) continue;
            player.isInterrupted = true;
            player.pause();
        }
    },
    resume: () => {
        for (const player of phone.known) if (player.isInterrupted) player.play();
    },
}));

vi.mock('expo-audio', () => ({
    setIsAudioActiveAsync: async (isActive: boolean) => {
        if (!isActive) phone.othersSound = true;
    },
    createAudioPlayer: () => {
        const player = {
            at: 0,
            isPlaying: false,
            isInterrupted: false,
            tell: (_status: object) => {},
            get currentTime() {
                return player.at;
            },
            seekTo: async (seconds: number) => {
                player.at = seconds;
            },
            addListener: (_: string, listener: (status: object) => void) => {
                player.tell = listener;
            },
            play: () => {
                phone.othersSound = false;
                player.isPlaying = !phone.isBroken;
                player.tell(phone.isBroken ? { error: 'Source error' } : { playing: true });
            },
            pause: () => {
                if (player.isPlaying && phone.known.has(player)) phone.othersSound = true;
                player.isPlaying = false;
            },
            remove: () => phone.known.delete(player),
            release: () => {},
        };
        phone.known.add(player);
        return player;
    },
}));

const on = { end: vi.fn(), failure: vi.fn() };
/** Where the clip plays, in seconds. */
const heard = () => [...phone.known].filter(({ isPlaying }) => isPlaying).map(({ at }) => at);

beforeEach(() => {
    phone.known.clear();
    Object.assign(phone, { othersSound: true, isBroken: false });
});

async function open() {
    // With ".ts" it is the phone's file. Otherwise tests get the browser's.
    const { createAudioPlayer } = await import('./audioPlayer.ts');
    return createAudioPlayer('file:///clip', on);
}

it('stays silent after a call if it was paused meanwhile, and goes on from there when it is asked to', async () => {
    const player = await open();
    await player.play();
    expect([heard(), phone.othersSound]).toEqual([[0], false]);
    for (const native of phone.known) native.at = 7;
    phone.interrupt();
    player.pause();
    phone.resume();
    expect([heard(), phone.othersSound]).toEqual([[], true]);
    await player.play();
    expect([heard(), phone.othersSound]).toEqual([[7], false]);
    phone.interrupt();
    phone.resume();
    expect(heard()).toEqual([7]);
    player.release();
    expect([phone.othersSound, phone.known.size]).toEqual([true, 0]);
});

it('tells the end of a clip, and gives the sound back for one that cannot be played', async () => {
    const player = await open();
    await player.play();
    for (const native of phone.known) native.tell({ didJustFinish: true });
    expect(on.end).toHaveBeenCalledTimes(1);
    await player.rewind();
    expect(phone.othersSound).toBe(true);
    phone.isBroken = true;
    await player.play();
    expect([phone.othersSound, on.failure.mock.calls]).toEqual([true, [['Source error']]]);
});
