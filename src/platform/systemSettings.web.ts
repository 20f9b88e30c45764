import { addTestHook } from './testHooks';

let timesOpened = 0;
addTestHook('timesAppSettingsOpened', () => timesOpened);

/** A page cannot open the browser's settings. */
export function openAppSettings(): void {
    timesOpened++;
}
