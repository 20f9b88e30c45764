import { type RefObject, useRef, useState } from 'react';
import { hapticsError } from '@/platform/input/haptics';
import { delay } from '@/utils/async/time';
import type { SendProps } from '../agentInputProps';
import type { ShakerHandle } from '../popups/Shaker';

/** A spinner that shows for less time looks like a flicker. */
const SHORTEST_SPIN_MS = 300;

async function succeeds(abort: () => unknown): Promise<boolean> {
    const spun = delay(SHORTEST_SPIN_MS);
    try {
        await abort();
    } catch (error) {
        console.error('Abort RPC call failed:', error);
        return false;
    }
    await spun;
    return true;
}

/**
 * Stops the agent. It still works for a moment after it has agreed to stop, and is not asked a second time meanwhile.
 */
export function useStop(
    { onAbort, showAbortButton }: Pick<SendProps, 'onAbort' | 'showAbortButton'>,
    button: RefObject<ShakerHandle | null>,
) {
    const [isStopping, setStopping] = useState(false);
    const [isRequested, setRequested] = useState(false);
    const isRunning = useRef(false);
    if (isRequested && !showAbortButton) setRequested(false);

    const stop = async () => {
        if (!onAbort || isRunning.current) return;
        hapticsError();
        isRunning.current = true;
        setRequested(true);
        setStopping(true);
        if (!(await succeeds(onAbort))) {
            setRequested(false);
            button.current?.shake();
        }
        isRunning.current = false;
        setStopping(false);
    };
    return { isStopping, canAbort: !!onAbort && !isRequested, stop, allowAgain: () => setRequested(false) };
}
