import { createStore } from 'zustand/vanilla';
import { SeenResults } from './seenResults';
import { createArtifactsSlice } from './slices/artifactsSlice';
import { createConnectionSlice } from './slices/connectionSlice';
import { createMachinesSlice } from './slices/machinesSlice';
import { createMessagesSlice } from './slices/messagesSlice';
import { createProjectsSlice } from './slices/projectsSlice';
import { createSessionMarksSlice } from './slices/sessionMarksSlice';
import { createSessionsSlice } from './slices/sessionsSlice';
import { createSettingsSlice } from './slices/settingsSlice';
import { createSocialSlice } from './slices/socialSlice';
import { createWorkingCopySlice } from './slices/workingCopySlice';
import { accessTo, type StorageState } from './storageState';

/** Creates a store with what this device has stored for the account. Everything else comes with the first refresh. */
export function createStorage() {
    return createStore<StorageState>()((_set, _get, store) => {
        const access = accessTo(store);
        const seenResults = new SeenResults();
        return {
            ...createSettingsSlice(access),
            ...createSessionsSlice(access, seenResults),
            ...createSessionMarksSlice(access, seenResults),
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
 * The app's only store. It lives as long as the process, because a logout deletes the stored data and loads the app
 * again. Read it with `storage.getState()`, and in views through `hooks/`.
 */
export const storage = createStorage();
