import { useSegments } from 'expo-router';
import { useEffect } from 'react';
import { tracking } from '@/sync/track';

/** Reports each screen by the name of its route, so that no session id is sent. */
export function useTrackScreens(): void {
    const name = useSegments()
        .filter((segment) => !segment.startsWith('('))
        .join('/');
    useEffect(() => tracking.screen(name), [name]);
}
