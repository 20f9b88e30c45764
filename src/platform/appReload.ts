import { reloadAppAsync } from 'expo';
import { isEnabled, reloadAsync } from 'expo-updates';
import type { ReloadApp } from './appReload.types';

/** With updates over the air the newest downloaded code starts. A build without them can only start the same again. */
export const reloadApp: ReloadApp = () => (isEnabled ? reloadAsync() : reloadAppAsync());
