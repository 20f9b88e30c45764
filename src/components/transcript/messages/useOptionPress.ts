import { use, useCallback } from 'react';
import type { OptionPress } from '@/components/markdown/MarkdownOptions';
import { sync } from '@/sync/sync';
import { ScrollContext } from '../scroll/TrackedScrollView';

/** Sends an answer that a message offers as the user's next message. */
export function useOptionPress(sessionId: string): OptionPress {
    const tracker = use(ScrollContext)?.tracker;
    return useCallback(
        ({ title }) => {
            // The answer may have been offered far up in the transcript: the list has to move, or the new message would
            // be out of sight.
            const onAccepted = () => tracker?.sent();
            sync.sendMessage(sessionId, title, { source: 'option', onAccepted }).catch((error: unknown) =>
                console.error('Failed to send option:', error),
            );
        },
        [sessionId, tracker],
    );
}
