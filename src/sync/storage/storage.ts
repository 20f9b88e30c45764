import { createStore } from 'zustand/vanilla';
import { createArtifactsSlice } from './artifactsSlice';
import { createConnectionSlice } from './connectionSlice';
import { createMachinesSlice } from './machinesSlice';
import { createMessagesSlice } from './messagesSlice';
import { createProjectsSlice } from './projectsSlice';
import { createSessionMarksSlice } from './sessionMarksSlice';
import { createSessionsSlice } from './sessionsSlice';
import { createSettingsSlice } from './settingsSlice';
import { createSocialSlice } from './socialSlice';
import { accessTo, type StorageState } from './storageState';
import { createWorkingCopySlice } from './workingCopySlice';

/** Reads what this device kept of the account; everything else comes with the first refresh. */
export function createStorage() {
    return createStore<StorageState>()((_set, _get, store) => {
        const access = accessTo(store);
        return {
            ...createSettingsSlice(access),
            ...createSessionsSlice(access),
            ...createSessionMarksSlice(access),
            ...createMessagesSlice(access),
            ...createMachinesSlice(access),
            ...createProjectsSlice(access),
            ...createArtifactsSlice(access),
            ...createSocialSlice(access),
            ...createWorkingCopySlice(access),
            ...createConnectionSlice(access),
        };
    });
}

/**
 * The app's one store. It lives as long as the process: a logout wipes the device's copy and loads the app again.
 * Read it with `storage.getState()`, and in views through `storageHooks`.
 */
export const storage = createStorage();
