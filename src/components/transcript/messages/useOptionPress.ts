import { useCallback } from 'react';
import type { OptionPress } from '@/components/markdown/MarkdownOptions';
import { sync } from '@/sync/sync';

/** An answer that a message offers goes back as the person's next message. */
export function useOptionPress(sessionId: string): OptionPress {
    return useCallback(
        ({ title }) => {
            sync.sendMessage(sessionId, title, { source: 'option' }).catch((error: unknown) =>
                console.error('Failed to send option:', error),
            );
        },
        [sessionId],
    );
}
