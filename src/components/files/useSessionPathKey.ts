import { useStore } from 'zustand';
import { storage } from '@/sync/storage/storage';

/** Null until the store knows the session's computer and folder, as it does not when a link has started the app. */
export function useSessionPathKey(sessionId: string): string | null {
    return useStore(storage, (state) => state.getSessionPathKey(sessionId));
}
