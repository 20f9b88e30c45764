/*
 * Reads once, at load, which update runs; the configured runtime version fills in only when it is
 * a string.
 */
import Constants from 'expo-constants';
import * as Updates from 'expo-updates';
import type { RunningUpdate } from './runningUpdate.types';

const configured = Constants.expoConfig?.runtimeVersion;

export const runningUpdate: RunningUpdate = {
    id: Updates.updateId,
    runtimeVersion: Updates.runtimeVersion ?? (typeof configured === 'string' ? configured : null),
};
