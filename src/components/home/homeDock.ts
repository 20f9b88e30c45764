import type { useRouter } from 'expo-router';

/** Would focus a field for new sessions on the home itself, and say so. A phone's home has no such field. */
export function requestHomeDockFocus(): boolean {
    return false;
}

/** Opens the form for a new session, which the caller has already filled in. */
export function openNewSessionForm(router: Pick<ReturnType<typeof useRouter>, 'navigate'>): void {
    if (!requestHomeDockFocus()) router.navigate('/new');
}
