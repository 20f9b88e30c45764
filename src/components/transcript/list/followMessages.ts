import { storage } from '@/sync/storage/storage';
import type { StorageState } from '@/sync/storage/storageState';
import { ownEntry } from '@/utils/values/ownEntry';

/** The list may take a tenth of the device's time. Nobody reads more than two changes a second. */
const REST = 9;
const LONGEST_REST_MS = 500;

const messagesOf = ({ sessionMessages }: StorageState, sessionId: string) =>
    ownEntry(sessionMessages, sessionId)?.messages;

/** The person's own words, an older page, and what the agent asks or was answered. */
function isAwaited(sessionId: string, now: StorageState, before: StorageState): boolean {
    const agentState = (state: StorageState) => ownEntry(state.sessions, sessionId)?.agentState;
    if (agentState(now) !== agentState(before)) return true;
    const messages = messagesOf(now, sessionId);
    const earlier = messagesOf(before, sessionId);
    if (messages?.at(-1)?.id !== earlier?.at(-1)?.id) return true;
    return messages?.[0]?.kind === 'user-text' && messages[0] !== earlier?.[0];
}

/**
 * Subscribes to a session's messages. After each time that it has told, the device gets a rest in proportion to the
 * work that this made; what comes meanwhile is told together, unless a person waits for it.
 */
export function followMessages(sessionId: string): (tell: () => void) => () => void {
    return (tell) => {
        let phase: 'idle' | 'drawing' | 'resting' = 'idle';
        let news: 'none' | 'some' | 'awaited' = 'none';
        let frame = 0;
        let timer: ReturnType<typeof setTimeout> | undefined;

        const draw = () => {
            clearTimeout(timer);
            phase = 'drawing';
            frame = requestAnimationFrame(() => {
                const began = performance.now();
                news = 'none';
                // Behind the drawing, which may take longer than this frame.
                timer = setTimeout(() => rest(performance.now() - began));
                tell();
            });
        };
        const rest = (drawnFor: number) => {
            if (news === 'awaited') return draw();
            phase = 'resting';
            timer = setTimeout(endRest, Math.min(REST * drawnFor, LONGEST_REST_MS));
        };
        const endRest = () => {
            phase = 'idle';
            if (news !== 'none') draw();
        };

        const unsubscribe = storage.subscribe((state, before) => {
            if (isAwaited(sessionId, state, before)) news = 'awaited';
            else if (messagesOf(state, sessionId) === messagesOf(before, sessionId)) return;
            else if (news === 'none') news = 'some';
            if (phase === 'idle' || (phase === 'resting' && news === 'awaited')) draw();
        });
        return () => {
            unsubscribe();
            clearTimeout(timer);
            cancelAnimationFrame(frame);
        };
    };
}
