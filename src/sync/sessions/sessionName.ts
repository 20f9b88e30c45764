import { t } from '@/text/t';
import { formatPathRelativeToHome } from '@/utils/homePath';
import type { Session } from '@/wire/storageTypes';

export function getSessionName(session: Session): string {
    return session.metadata?.bot?.name || session.metadata?.summary?.text || t('session.newChat');
}

export function getSessionSubtitle({ metadata }: Session): string {
    return metadata ? formatPathRelativeToHome(metadata.path, metadata.homeDir) : t('status.unknown');
}
