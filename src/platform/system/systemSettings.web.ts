import { addTestHook } from '../testHooks';

let timesOpened = 0;
addTestHook('timesAppSettingsOpened', () => timesOpened);

/** A page cannot open the browser's settings. It counts how often a phone would have shown them. */
export async function openAppSettings(): Promise<boolean> {
    timesOpened++;
    return true;
}
