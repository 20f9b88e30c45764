import { t } from '@/text/t';
import { formatPathRelativeToHome } from '@/utils/paths/homePath';
import type { Session } from '../records';

export function getSessionName({ metadata }: Session): string {
    return [metadata?.bot?.name, metadata?.summary?.text].find((name) => name?.trim()) ?? t('session.newChat');
}

export function getSessionSubtitle({ metadata }: Session): string {
    return metadata ? formatPathRelativeToHome(metadata.path, metadata.homeDir) : t('status.unknown');
}
