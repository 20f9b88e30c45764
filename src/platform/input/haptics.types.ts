/** Each starts the feedback and returns at once. A device without a motor stays still. */
export interface Haptics {
    hapticsLight(): void;
    hapticsSuccess(): void;
    hapticsError(): void;
}
