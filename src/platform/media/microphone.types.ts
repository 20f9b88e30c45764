export interface MicrophonePermission {
    granted: boolean;
    canAskAgain?: boolean;
}

/** Makes one recording at a time, as a file in the cache. */
export interface Recorder {
    /**
     * Refused while an earlier one is not stopped, even one that never began. Tells if the phone breaks it off: then
     * nothing more is heard, and it is to be stopped.
     */
    prepare(onBroken: () => void): Promise<void>;
    record(): void;
    /** Frees the microphone. Gives the file's address, null where there is none. */
    stop(): Promise<string | null>;
    /** How loud it is now, in decibels below the loudest. */
    level(): number | undefined;
}

export interface Microphone {
    permission(): Promise<MicrophonePermission>;
    /** Once granted, the phone is also made ready to record. */
    requestPermission(): Promise<MicrophonePermission>;
    createRecorder(): Recorder;
}
