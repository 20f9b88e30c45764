/** What the system says about notifications. Systems leave fields out or have states of their own. */
export interface SystemPushPermission {
    status?: string;
    granted?: boolean;
    canAskAgain?: boolean;
}

/** The platform's push service and the person's leave to use it. Every call may reject. */
export interface PushTokens {
    /** Names the app's project at the push service. Null for a build that has none and thus gets no pushes. */
    readonly projectId: string | null;
    getPermission(): Promise<SystemPushPermission>;
    /** Shows the system's dialog. */
    requestPermission(): Promise<SystemPushPermission>;
    getDeviceToken(projectId: string): Promise<string | null>;
    /** Makes the device's token worthless. Needs a connection, and may wait for one without end. */
    unregister(): Promise<void>;
}
