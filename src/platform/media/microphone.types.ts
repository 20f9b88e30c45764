export interface MicrophonePermission {
    granted: boolean;
    canAskAgain?: boolean;
}

/** Makes one recording at a time, as a file in the cache. */
export interface Recorder {
    /**
     * Rejects while an earlier recording is not stopped, even one that never began. Calls `onBroken` if the phone
     * breaks the recording off: then nothing more is recorded, and `stop` is still to be called.
     */
    prepare(onBroken: () => void): Promise<void>;
    record(): void;
    /** Frees the microphone. Returns the file's address, or null if there is no file. */
    stop(): Promise<string | null>;
    /** How loud it is now, in decibels: 0 is the loudest, anything else is below 0. */
    level(): number | undefined;
}

export interface Microphone {
    permission(): Promise<MicrophonePermission>;
    /** Once granted, the phone is also made ready to record. */
    requestPermission(): Promise<MicrophonePermission>;
    createRecorder(): Recorder;
}
