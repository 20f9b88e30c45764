import { reloadAppAsync } from 'expo';
import { isEnabled, reloadAsync } from 'expo-updates';
import { foregroundService } from '../notifications/foregroundService';
import type { ReloadApp } from './appReload.types';

/** With updates over the air the newest downloaded code starts. A build without them can only start the same again. */
export const reloadApp: ReloadApp = async () => {
    // It would outlive this program, and keep nothing of the next one running.
    await foregroundService.stop().catch(() => {});
    await (isEnabled ? reloadAsync() : reloadAppAsync());
};
