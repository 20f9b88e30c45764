/**
 * Joins the flows that want a code with the one camera view, which stands near the root of the app. One scan runs at a
 * time.
 */

interface ScanOptions {
    /** If this returns false, the code is ignored and the camera stays open. */
    filter?: (text: string) => boolean;
}

export interface ScannerHost {
    show(options: ScanOptions): void;
    hide(): void;
}

interface Scan {
    filter: ScanOptions['filter'];
    finish(result: { data: string } | null): void;
}

let host: ScannerHost | null = null;
let pending: Scan | null = null;

/** Resolves to the first accepted code, or to null if there was none. If the camera is not free, it does so at once. */
export function launchBarcodeScanner(options: ScanOptions = {}): Promise<{ data: string } | null> {
    if (pending) {
        console.warn('Barcode scanner is already active; ignoring launch.');
        return Promise.resolve(null);
    }
    if (!host) {
        console.warn('Barcode scanner host is not mounted; cannot scan.');
        return Promise.resolve(null);
    }
    const { show } = host;
    return new Promise((finish) => {
        pending = { filter: options.filter, finish };
        show(options);
    });
}

/** Called by the camera view when it has read a code. Returns whether the scan has accepted the code. */
export function handleBarcodeScan(data: string): boolean {
    if (!pending || !passes(pending, data)) return false;
    end({ data });
    return true;
}

/** Does nothing while no scan runs. */
export function cancelBarcodeScanner(): void {
    if (pending) end(null);
}

export function setBarcodeScannerHandler(handler: ScannerHost | null): void {
    host = handler;
}

function passes({ filter }: Scan, data: string): boolean {
    try {
        return !filter || filter(data);
    } catch (error) {
        console.warn('Barcode scanner filter threw; ignoring this scan.', error);
        return false;
    }
}

/** Forgets the scan before the host hides, because the host then cancels whatever still runs. */
function end(result: { data: string } | null): void {
    const scan = pending;
    pending = null;
    host?.hide();
    scan?.finish(result);
}
