import type { ReactNode } from 'react';
import { PageNotice } from '@/components/kit/PageNotice';
import { useSessionAbsence } from '@/hooks/session/useSessionAbsence';
import { absenceWords } from './absenceWords';

/** Wraps a page that belongs to a session. If the session is missing, a notice takes the place of the page. */
export function WithSession({ id, children }: { id: string; children: ReactNode }) {
    const absence = useSessionAbsence(id);
    return absence ? <PageNotice {...absenceWords(absence)} /> : children;
}
