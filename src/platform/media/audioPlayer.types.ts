export interface AudioPlayer {
    play(): Promise<void>;
    pause(): void;
    rewind(): Promise<void>;
    /** Silences it for good. */
    release(): void;
}

/** A player for one local file. It tells each time the clip has played to its end, and when it cannot be played. */
export type CreateAudioPlayer = (address: string, on: { end(): void; failure(message: string): void }) => AudioPlayer;
