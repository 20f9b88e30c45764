/*
 * Tests the path of a scan from launch to result through a fake camera view. The scanner keeps its
 * host and its running scan in the module, so the tests share them: each begins by setting the
 * host and ends by cancelling what still runs.
 */
import { afterEach, beforeEach, expect, it, type MockInstance, vi } from 'vitest';
import {
    cancelBarcodeScanner,
    handleBarcodeScan,
    launchBarcodeScanner,
    type ScannerHost,
    setBarcodeScannerHandler,
} from './barcodeScanner';

let warnings: MockInstance;
/** Like the camera view, which ends the scan whenever it is hidden. */
const host = { show: vi.fn(), hide: vi.fn(() => cancelBarcodeScanner()) } satisfies ScannerHost;

beforeEach(() => {
    warnings = vi.spyOn(console, 'warn').mockImplementation(() => {});
    vi.clearAllMocks();
    setBarcodeScannerHandler(host);
});
afterEach(() => {
    // A scan left over would make the next launch give null at once.
    cancelBarcodeScanner();
    vi.restoreAllMocks();
});

it('gives the first code that its flow accepts, and closes once', async () => {
    const filter = (text: string) => {
        if (text === 'broken') throw new Error('no link');
        return text.startsWith('jorvi:');
    };
    const scan = launchBarcodeScanner({ filter });
    expect(host.show).toHaveBeenCalledOnce();
    // The second code makes the filter throw, which counts as a refusal. The fourth would pass the
    // filter, but the scan has ended with the third.
    expect(['https://shop.example', 'broken', 'jorvi:1', 'jorvi:2'].map(handleBarcodeScan)).toEqual([
        false,
        false,
        true,
        false,
    ]);
    expect(await scan).toEqual({ data: 'jorvi:1' });
    expect(host.hide).toHaveBeenCalledOnce();
    expect(warnings.mock.calls).toEqual([['Barcode scanner filter threw; ignoring this scan.', expect.any(Error)]]);
});

it('a cancelled scan gives nothing, and the next one starts without its filter', async () => {
    const scan = launchBarcodeScanner({ filter: () => false });
    // The second launch gives null while the first scan goes on waiting.
    expect(await launchBarcodeScanner()).toBeNull();
    cancelBarcodeScanner();
    cancelBarcodeScanner();
    expect(await scan).toBeNull();
    const next = launchBarcodeScanner();
    // Has to come before the await, which would otherwise not end. The refusing filter of the
    // first scan must be gone by now.
    handleBarcodeScan('anything');
    expect(await next).toEqual({ data: 'anything' });
    // Once for the cancelled scan and once for the accepted code; the second cancel finds no scan.
    expect(host.hide).toHaveBeenCalledTimes(2);
});

it('does not wait for a camera that nobody shows', async () => {
    setBarcodeScannerHandler(null);
    expect(await launchBarcodeScanner()).toBeNull();
    expect(warnings).toHaveBeenCalledWith('Barcode scanner host is not mounted; cannot scan.');
});
