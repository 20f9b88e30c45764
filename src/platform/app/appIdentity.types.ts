/** Which app on which phone this is. Texts the platform does not know are empty. */
export interface AppIdentity {
    readonly version: string;
    readonly build: string;
    readonly applicationId: string;
    readonly deviceModel: string;
    readonly deviceName: string;
    readonly osName: string;
    readonly osVersion: string;
    /** False in an emulator. */
    readonly isPhysicalDevice: boolean;
}
