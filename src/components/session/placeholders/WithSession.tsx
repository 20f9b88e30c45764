import type { ReactNode } from 'react';
import { useStore } from 'zustand';
import { PageNotice } from '@/components/kit/PageNotice';
import { storage } from '@/sync/storage/storage';
import { t } from '@/text/t';
import { ownEntry } from '@/utils/values/ownEntry';

/** Stands around a page that belongs to a session, and takes its place when the account has no such session. */
export function WithSession({ id, children }: { id: string; children: ReactNode }) {
    const isGone = useStore(storage, ({ isDataReady, sessions }) => isDataReady && !ownEntry(sessions, id));
    if (!isGone) return children;
    return (
        <PageNotice
            icon="trash-outline"
            title={t('errors.sessionDeleted')}
            text={t('errors.sessionDeletedDescription')}
        />
    );
}
