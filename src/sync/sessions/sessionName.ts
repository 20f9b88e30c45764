import { t } from '@/text/t';
import { formatPathRelativeToHome } from '@/utils/paths/homePath';
import { previewOf } from '@/utils/strings/previewOf';
import type { Session } from '../records';

const givenName = ({ metadata }: Session) =>
    [metadata?.bot?.name, metadata?.summary?.text].find((name) => name?.trim());

export const getSessionName = (session: Session): string => givenName(session) ?? t('session.newChat');

export function getSessionSubtitle({ metadata }: Session): string {
    return metadata ? formatPathRelativeToHome(metadata.path, metadata.homeDir) : t('status.unknown');
}

/**
 * What a dialog calls the session that it is about, since the lists may have moved under the finger. Of several sessions
 * without a name the place tells which one it is.
 */
export function getSessionNameInDialog(session: Session): string {
    const name = getSessionName(session);
    return previewOf(givenName(session) ? name : `${name} · ${getSessionSubtitle(session)}`);
}
