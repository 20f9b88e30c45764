import type { useRouter } from 'expo-router';

/** Gives the focus to a field for new sessions on the home itself, where there is room for one. A phone has none. */
export function requestHomeDockFocus(): boolean {
    return false;
}

/** Leads to the form, which the caller has filled in. */
export function openNewSessionForm(router: Pick<ReturnType<typeof useRouter>, 'navigate'>): void {
    if (!requestHomeDockFocus()) router.navigate('/new');
}
