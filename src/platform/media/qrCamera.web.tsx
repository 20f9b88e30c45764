/*
 * Shows the camera in a video element and looks for QR codes there with the browser's own
 * detector, if it has one. The permission is one value for the whole module: `setPermission`
 * replaces it and tells `listeners`, so that components using the hook render again. Codes reach
 * `onCode` in two ways: from the timer in `look`, and from a test through `cameras`.
 */
import { useEffect, useEffectEvent, useRef, useSyncExternalStore } from 'react';
import { View } from 'react-native';
import { Listeners } from '@/utils/listeners';
import { addTestHook } from '../testHooks';
import type { CameraPermission, CameraPermissionState, QrCameraProps } from './qrCamera.types';

/** Reads codes in a picture. Only some browsers have it. */
interface CodeDetector {
    detect(picture: HTMLVideoElement): Promise<{ rawValue: string }[]>;
}
const Detector = (globalThis as { BarcodeDetector?: new (options: { formats: string[] }) => CodeDetector })
    .BarcodeDetector;

const LOOK_EVERY_MS = 250;

let permission: CameraPermission = Detector
    ? { granted: false, canAskAgain: true }
    : { granted: false, canAskAgain: false, isUseless: true };
/** What the person answers in a test. */
let playedAnswer: CameraPermission | undefined;
const listeners = new Listeners();
const cameras = new Listeners<[code: string]>();

function setPermission(next: CameraPermission): CameraPermission {
    // React compares the old and the new object by identity, so a permission is replaced: changing
    // its fields in place would render nothing anew.
    permission = next;
    listeners.tell();
    return next;
}

addTestHook('playCameraPermission', (now: CameraPermission, answer?: CameraPermission) => {
    playedAnswer = answer;
    setPermission(now);
});
addTestHook('scanCode', (text: string) => cameras.tell(text));

const openCamera = () => navigator.mediaDevices.getUserMedia({ video: { facingMode: 'environment' } });

function close(stream: MediaStream): void {
    for (const track of stream.getTracks()) track.stop();
}

async function request(): Promise<CameraPermission> {
    // A played answer comes first, so a test that gives one never opens a real camera here.
    if (playedAnswer) return setPermission(playedAnswer);
    if (!permission.canAskAgain) return permission;
    try {
        // Opening the camera is what makes the browser ask. The stream itself is not needed, as
        // `look` opens its own.
        close(await openCamera());
        return setPermission({ granted: true, canAskAgain: true });
    } catch {
        // Any failure ends here, a missing camera as well as a refusal. Later requests then return
        // this answer without trying the camera.
        return setPermission({ granted: false, canAskAgain: false });
    }
}

export function useCameraPermission(): CameraPermissionState {
    const current = useSyncExternalStore(listeners.subscribe, () => permission);
    return { permission: current, request, refresh: async () => permission };
}

export function QrCamera({ onCode, style }: QrCameraProps) {
    const picture = useRef<HTMLVideoElement>(null);
    // Calls the latest `onCode`, though the effect runs only once: a new callback does not close
    // and reopen the camera.
    const report = useEffectEvent(onCode);
    useEffect(() => {
        const hear = (text: string) => report(text);
        const stopHearing = cameras.subscribe(hear);
        const stopLooking = look(picture.current, hear);
        return () => {
            stopHearing();
            stopLooking();
        };
    }, []);
    return (
        <View style={style}>
            <video ref={picture} muted playsInline style={{ width: '100%', height: '100%', objectFit: 'cover' }} />
        </View>
    );
}

/** Shows the camera in the element and tells of each code. Returns the function that ends it. */
function look(picture: HTMLVideoElement | null, onCode: (text: string) => void): () => void {
    // Without a detector the camera stays off. Codes from a test still arrive, since `cameras`
    // does not pass through here.
    if (!picture || !Detector) return () => {};
    const detector = new Detector({ formats: ['qr_code'] });
    const opening = openCamera();
    opening
        .then((stream) => {
            picture.srcObject = stream;
            return picture.play();
        })
        .catch((error: unknown) => console.warn('No camera:', error));
    const timer = setInterval(async () => {
        // Until the video has its first frame there is nothing to read, so this round is left out.
        if (picture.readyState < picture.HAVE_CURRENT_DATA) return;
        const codes = await detector.detect(picture).catch(() => []);
        for (const { rawValue } of codes) onCode(rawValue);
    }, LOOK_EVERY_MS);
    return () => {
        clearInterval(timer);
        // The camera may still be opening when the component goes. Its stream is then closed as
        // soon as it arrives, and a failed opening leaves nothing to close.
        opening.then(close, () => {});
    };
}
