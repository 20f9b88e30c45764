export interface AudioPlayer {
    play(): Promise<void>;
    pause(): void;
    rewind(): Promise<void>;
    /** Ends the player, which cannot be used again. */
    release(): void;
}

/**
 * Makes a player for one local file. It calls `end` each time the clip has played to its end, and `failure` when the
 * clip cannot be played.
 */
export type CreateAudioPlayer = (address: string, on: { end(): void; failure(message: string): void }) => AudioPlayer;
