import type { ReactNode } from 'react';
import { PageNotice } from '@/components/kit/PageNotice';
import { useSessionAbsence } from '@/hooks/session/useSessionAbsence';
import { absenceWords } from './absenceWords';

/** Stands around a page that belongs to a session, and takes its place when the session never comes. */
export function WithSession({ id, children }: { id: string; children: ReactNode }) {
    const absence = useSessionAbsence(id);
    return absence ? <PageNotice {...absenceWords(absence)} /> : children;
}
