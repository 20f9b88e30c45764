import { storage } from '@/sync/storage/storage';
import type { StorageState } from '@/sync/storage/storageState';
import { ownEntry } from '@/utils/values/ownEntry';

/**
 * After each drawing the list rests for nine times as long, so that it takes a tenth of the device's time. But it rests
 * for half a second at most: nobody reads more than two changes a second.
 */
const REST = 9;
const LONGEST_REST_MS = 500;

const messagesOf = ({ sessionMessages }: StorageState, sessionId: string) =>
    ownEntry(sessionMessages, sessionId)?.messages;

/**
 * Whether the user waits for the change: for a message of their own, an older page, or a request of the agent and its
 * answer.
 */
function isAwaited(sessionId: string, now: StorageState, before: StorageState): boolean {
    const agentState = (state: StorageState) => ownEntry(state.sessions, sessionId)?.agentState;
    if (agentState(now) !== agentState(before)) return true;
    const messages = messagesOf(now, sessionId);
    const earlier = messagesOf(before, sessionId);
    if (messages?.at(-1)?.id !== earlier?.at(-1)?.id) return true;
    return messages?.[0]?.kind === 'user-text' && messages[0] !== earlier?.[0];
}

/**
 * Subscribes to a session's messages. After each call of `tell` the device gets a rest in proportion to the time that
 * the drawing took. What comes during the rest is told together at its end, or at once if the user waits for it.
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
                // The timer ends after the drawing, which may take longer than this frame.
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
