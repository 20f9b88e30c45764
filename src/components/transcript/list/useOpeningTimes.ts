import { useEffect, useEffectEvent } from 'react';
import { perfSince } from '@/utils/perf';

/** Logs how long after the tap the list was mounted, and when it could be read. */
export function useOpeningTimes(sessionId: string, itemCount: number, isReadable: boolean): void {
    const tell = useEffectEvent((step: string) =>
        perfSince(`session-open:${sessionId}`, `ChatList ${sessionId} ${step} items=${itemCount}`),
    );
    useEffect(() => tell('mounted'), []);
    useEffect(() => {
        if (isReadable) tell('focused and laid out');
    }, [isReadable]);
}
