import { useCameraPermission } from '@/platform/media/qrCamera';

type ScannerPermission = 'loading' | 'granted' | 'denied' | 'useless';

/**
 * Asks for permission to use the camera, if the system still allows that. "loading" means that the system has not said
 * anything yet, "useless" that no permission would help.
 */
export function useCheckScannerPermissions(): () => Promise<ScannerPermission> {
    const { permission, request } = useCameraPermission();
    return async () => {
        if (!permission) return 'loading';
        if (permission.isUseless) return 'useless';
        const { granted } = permission.granted ? permission : await request();
        return granted ? 'granted' : 'denied';
    };
}
