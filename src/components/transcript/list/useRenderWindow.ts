import { useCallback, useState } from 'react';
import type { Message } from '@/sync/transcript/messageTypes';
import { nextWindow } from './renderWindow';

function createWindowKeeper() {
    let window: readonly Message[] = [];
    let servedLength = 0;
    return (messages: readonly Message[], tooShort: number) => {
        window = nextWindow(window, messages, tooShort !== servedLength);
        servedLength = tooShort;
        return window;
    };
}

/** The newest messages, and the way to more of them. */
export function useRenderWindow(messages: readonly Message[]) {
    const [keep] = useState(createWindowKeeper);
    // A request names the length that did not suffice: however often it is made before the next drawing, it is one.
    const [tooShort, setTooShort] = useState(0);
    const window = keep(messages, tooShort);
    const widen = useCallback(() => setTooShort(window.length), [window.length]);
    return { window, widen };
}
