import { useIsFocused } from 'expo-router';
import { useEffect, useEffectEvent } from 'react';
import { useStore } from 'zustand';
import { useIsInBackground } from '@/hooks/useIsInBackground';
import { useSocketStatus } from '@/sync/storage/hooks/accountHooks';
import { storage } from '@/sync/storage/storage';
import { ownEntry } from '@/utils/values/ownEntry';

/**
 * Calls `ask` whenever the screen comes to the front, when the phone's connection or the session's computer is back,
 * and when `question` changes. Nothing is asked while nobody looks. `ask` may return a function that cancels it.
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
