import { type BarcodeScanningResult, CameraView, useCameraPermissions } from 'expo-camera';
import type { CameraPermissionState, QrCameraProps } from './qrCamera.types';

export function useCameraPermission(): CameraPermissionState {
    const [permission, request, refresh] = useCameraPermissions();
    return { permission, request, refresh };
}

const onlyQr = { barcodeTypes: ['qr' as const] };

/** The picture of the camera at the back, in which QR codes are read. */
export function QrCamera({ onCode, style }: QrCameraProps) {
    const report = ({ data }: BarcodeScanningResult) => onCode(data);
    return <CameraView facing="back" barcodeScannerSettings={onlyQr} style={style} onBarcodeScanned={report} />;
}
