/*
 * Starts the named Android settings activity and waits until it returns, ignoring its result.
 */
import { ActivityAction, startActivityAsync } from 'expo-intent-launcher';
import type { OpenSystemPage } from './systemPages.types';

export const openSystemPage: OpenSystemPage = async (action, data) => {
    await startActivityAsync(ActivityAction[action], data === undefined ? {} : { data });
};
