import { useSegments } from 'expo-router';
import { useEffect } from 'react';
import { tracking } from '@/sync/track';

/** Names screens by their place among the routes, so that no id of a session is told. */
export function useTrackScreens(): void {
    const name = useSegments()
        .filter((segment) => !segment.startsWith('('))
        .join('/');
    useEffect(() => tracking.screen(name), [name]);
}
