import { useIsFocused } from 'expo-router';
import { useEffect, useEffectEvent } from 'react';
import { useStore } from 'zustand';
import { useIsInBackground } from '@/hooks/useIsInBackground';
import { useSocketStatus } from '@/sync/storage/hooks/accountHooks';
import { storage } from '@/sync/storage/storage';
import { ownEntry } from '@/utils/values/ownEntry';

/**
 * Asks a session's computer whenever the screen comes to the front, when the phone's line or the computer is back, and
 * when `question` changes. Nothing is asked while nobody looks. `ask` gives the way to call it off.
 */
export function useAskWhileShown(sessionId: string, question: string, ask: () => (() => void) | undefined): void {
    const isOnline = useStore(storage, ({ sessions }) => ownEntry(sessions, sessionId)?.active ?? false);
    const isConnected = useSocketStatus().status === 'connected';
    const isInBackground = useIsInBackground();
    const mayAsk = useIsFocused() && isConnected && !isInBackground;
    const askNow = useEffectEvent(ask);
    // biome-ignore lint/correctness/useExhaustiveDependencies: a computer that comes or goes is a reason to ask
    useEffect(() => (mayAsk ? askNow() : undefined), [mayAsk, isOnline, sessionId, question]);
}
