import { reloadAppAsync } from 'expo';
import { isEnabled, reloadAsync } from 'expo-updates';
import { foregroundService } from '../notifications/foregroundService';
import type { ReloadApp } from './appReload.types';

/**
 * Where updates over the air are enabled, the newest downloaded code starts. Other builds start the same code again.
 */
export const reloadApp: ReloadApp = async () => {
    // The service would outlive this program, but would not keep the next program running in the background.
    await foregroundService.stop().catch(() => {});
    await (isEnabled ? reloadAsync() : reloadAppAsync());
};
