import { useFocusEffect } from 'expo-router';
import { useCallback, useState } from 'react';
import { checkForNews, getLatestTitle, setLastViewedTitle } from '@/sync/changelog';

/**
 * Whether the changelog has something new. Checked again whenever the screen is shown, because the changelog may have
 * been read while the screen was covered.
 */
export function useChangelog() {
    const [hasUnread, setUnread] = useState(checkForNews);
    useFocusEffect(useCallback(() => setUnread(checkForNews()), []));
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
