import type { useRouter } from 'expo-router';

/** Goes back, or home from a screen that a link has opened and that has no other screen below it. */
export function leaveScreen(router: Pick<ReturnType<typeof useRouter>, 'back' | 'canGoBack' | 'replace'>): void {
    if (router.canGoBack()) router.back();
    else router.replace('/');
}
