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

/** Everything the client knows, and the only ways to change it. */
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

/** What the home list is made of. */
type HomeSource = 'sessions' | 'unreadSessionIds' | 'machines' | 'archivingSessionIds' | 'projects';

/** How a slice reads and changes the one state that all slices share. */
export interface StateAccess {
    get: () => StorageState;
    replace: (changes: Partial<StorageState>) => void;
    /** Replaces the state, unless every value is the very one that is held: then nobody is told. */
    change: (changes: Partial<Omit<StorageState, HomeSource>> & { [Source in HomeSource]?: never }) => void;
    /** The same for what the home list is made of: it is derived anew in the same replacement. */
    changeHome: (changes: Partial<StorageState>) => void;
    /** The same for news of sessions that the home list does not show. It stays as it is. */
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
