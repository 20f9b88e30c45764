/*
 * In the browser both values are null, whatever code the page runs.
 */
import type { RunningUpdate } from './runningUpdate.types';

export const runningUpdate: RunningUpdate = { id: null, runtimeVersion: null };
