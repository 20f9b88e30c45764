import type { ReactNode } from 'react';
import { PageNotice } from '@/components/kit/PageNotice';
import { useIsSessionGone } from '@/hooks/session/useIsSessionGone';
import { t } from '@/text/t';

/** Stands around a page that belongs to a session, and takes its place when the account has no such session. */
export function WithSession({ id, children }: { id: string; children: ReactNode }) {
    if (!useIsSessionGone(id)) return children;
    return (
        <PageNotice
            icon="trash-outline"
            title={t('errors.sessionDeleted')}
            text={t('errors.sessionDeletedDescription')}
        />
    );
}
