import { useState } from 'react';
import { checkForNews, getLatestTitle, setLastViewedTitle } from '@/sync/changelog';

/** Whether the changelog has something new. Each screen finds out once, when it first shows. */
export function useChangelog() {
    const [hasUnread, setUnread] = useState(checkForNews);
    const latestTitle = getLatestTitle();
    return {
        hasUnread,
        latestTitle,
        markAsRead: () => {
            if (latestTitle === '') return;
            setLastViewedTitle(latestTitle);
            setUnread(false);
        },
    };
}
