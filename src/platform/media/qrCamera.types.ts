import type { StyleProp, ViewStyle } from 'react-native';

export interface CameraPermission {
    granted: boolean;
    /** Whether the system may still show its dialog. */
    canAskAgain: boolean;
    /** True in a browser that cannot read codes, whatever its user allows. */
    isUseless?: boolean;
}

export interface CameraPermissionState {
    /** Null until the system has answered. */
    permission: CameraPermission | null;
    /** Shows the system's dialog. */
    request(): Promise<CameraPermission>;
    /** Asks the system again: the person may have changed the permission in its settings. */
    refresh(): Promise<unknown>;
}

export interface QrCameraProps {
    /** Called again and again while a code is in the picture. */
    onCode: (text: string) => void;
    style?: StyleProp<ViewStyle>;
}
