import type { StoreApi } from 'zustand/vanilla';
import { buildSessionListViewData } from './sessionList/sessionListViewData';
import type { ArtifactsSlice } from './slices/artifactsSlice';
import type { ConnectionSlice } from './slices/connectionSlice';
import type { MachinesSlice } from './slices/machinesSlice';
import type { MessagesSlice } from './slices/messagesSlice';
import type { ProjectsSlice } from './slices/projectsSlice';
import type { SessionMarksSlice } from './slices/sessionMarksSlice';
import type { SessionsSlice } from './slices/sessionsSlice';
import type { SettingsSlice } from './slices/settingsSlice';
import type { SocialSlice } from './slices/socialSlice';
import type { WorkingCopySlice } from './slices/workingCopySlice';

/** Everything that the client knows, and the only functions that change it. */
export interface StorageState
    extends SettingsSlice,
        SessionsSlice,
        SessionMarksSlice,
        MessagesSlice,
        MachinesSlice,
        ProjectsSlice,
        ArtifactsSlice,
        SocialSlice,
        WorkingCopySlice,
        ConnectionSlice {}

/** The parts of the state from which the home list is built. */
type HomeSource = 'sessions' | 'unreadSessionIds' | 'machines' | 'archivingSessionIds' | 'projects';

/** How a slice reads and changes the one state that all slices share. */
export interface StateAccess {
    get: () => StorageState;
    replace: (changes: Partial<StorageState>) => void;
    /**
     * Changes the state. Nothing happens if every value is the same object as before, so that no subscriber is called.
     */
    change: (changes: Partial<Omit<StorageState, HomeSource>> & { [Source in HomeSource]?: never }) => void;
    /** Like `change`, for the parts from which the home list is built. The list is built again in the same step. */
    changeHome: (changes: Partial<StorageState>) => void;
    /** Like `change`, for changes of sessions that the home list does not show. The list is not built again. */
    changeBehindHome: (changes: Partial<StorageState>) => void;
}

export function accessTo(store: Pick<StoreApi<StorageState>, 'getState' | 'setState'>): StateAccess {
    const change = (changes: Partial<StorageState>) => {
        const state = store.getState();
        const isChange = Object.entries(changes).some(([key, value]) => value !== state[key as keyof StorageState]);
        if (isChange) store.setState(changes);
    };
    return {
        get: store.getState,
        replace: store.setState,
        change,
        changeBehindHome: change,
        changeHome: (changes) => {
            const state = store.getState();
            const { sessions, unreadSessionIds, machines, archivingSessionIds, projects } = { ...state, ...changes };
            const sessionListViewData = buildSessionListViewData(
                sessions,
                unreadSessionIds,
                machines,
                archivingSessionIds,
                projects,
                state.sessionListViewData,
            );
            change({ ...changes, sessionListViewData });
        },
    };
}
