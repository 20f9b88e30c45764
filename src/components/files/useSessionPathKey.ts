import { useStore } from 'zustand';
import { storage } from '@/sync/storage/storage';

/** Null until the store knows the session's computer and folder. If a link has started the app, that takes a moment. */
export function useSessionPathKey(sessionId: string): string | null {
    return useStore(storage, (state) => state.getSessionPathKey(sessionId));
}
