import { useState } from 'react';
import type { Message } from '@/sync/transcript/messageTypes';
import { createWindowKeeper } from './renderWindow';

/** The newest messages, and the function that asks for more of them. */
export function useRenderWindow(messages: readonly Message[]) {
    const [keep] = useState(createWindowKeeper);
    const [tooShort, setTooShort] = useState<readonly Message[] | null>(null);
    const window = keep(messages, tooShort);
    return { window, widen: () => setTooShort(window) };
}
