import { use, useCallback } from 'react';
import type { OptionPress } from '@/components/markdown/MarkdownOptions';
import { sync } from '@/sync/sync';
import { ScrollContext } from '../scroll/TrackedScrollView';

/** An answer that a message offers goes back as the person's next message. */
export function useOptionPress(sessionId: string): OptionPress {
    const tracker = use(ScrollContext)?.tracker;
    return useCallback(
        ({ title }) => {
            // It may have been offered long ago, and what was sent would stand out of sight.
            const onAccepted = () => tracker?.sent();
            sync.sendMessage(sessionId, title, { source: 'option', onAccepted }).catch((error: unknown) =>
                console.error('Failed to send option:', error),
            );
        },
        [sessionId, tracker],
    );
}
