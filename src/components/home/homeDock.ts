import type { useRouter } from 'expo-router';
import { useNewSessionDraft } from '@/sync/newSession/newSessionDraft';

/** Would focus a field for new sessions on the home itself, and say so. A phone's home has no such field. */
export function requestHomeDockFocus(): boolean {
    return false;
}

/** Opens the form for a new session, which the caller may already have filled in. */
export function openNewSessionForm(router: Pick<ReturnType<typeof useRouter>, 'navigate'>): void {
    if (requestHomeDockFocus()) return;
    useNewSessionDraft.getState().beginVisit();
    router.navigate('/new');
}
