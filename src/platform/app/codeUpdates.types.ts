/** What the update service says of an update. */
export interface UpdateManifest {
    id?: string;
    runtimeVersion?: string;
}

/** Newer code for this build of the app, sent over the air. `reloadApp` starts what was downloaded. */
export interface CodeUpdates {
    /** Null when nothing newer is there, or when this build takes no updates. */
    find(): Promise<UpdateManifest | null>;
    download(): Promise<void>;
}
