import type { useRouter } from 'expo-router';

/** Back, or home from a screen that a link opened with nothing under it. */
export function leaveScreen(router: Pick<ReturnType<typeof useRouter>, 'back' | 'canGoBack' | 'replace'>): void {
    if (router.canGoBack()) router.back();
    else router.replace('/');
}
