/** The update sent over the air that is running. Null for the code that came with the app. */
export interface RunningUpdate {
    readonly id: string | null;
    readonly runtimeVersion: string | null;
}
