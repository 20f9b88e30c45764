import { log } from '@/log';
import { copyAndTell } from '@/modal/copyAndTell';
import type { Session } from '@/sync/records';
import { t } from '@/text/t';

/**
 * For people who look for the cause of a problem. Both functions tell them whether the text was copied, and resolve to
 * the same.
 */

export function copySessionMetadataToClipboard(session: Session): Promise<boolean> {
    return copy(session, (metadata) => metadata);
}

export function copySessionMetadataAndLogsToClipboard(session: Session): Promise<boolean> {
    return copy(session, (metadata) => {
        const lines = log.getLogs();
        const logs = lines.length > 0 ? ['', `=== Client Logs (${lines.length} entries) ===`, ...lines] : [];
        return ['=== Session Metadata ===', metadata, ...logs].join('\n');
    });
}

function copy({ metadata }: Session, describe: (metadata: string) => string): Promise<boolean> {
    const makeText = () => {
        if (!metadata) throw new Error('The session has no readable metadata');
        return describe(JSON.stringify(metadata, null, 2));
    };
    return copyAndTell(makeText, t('sessionInfo.metadataCopied'), t('sessionInfo.failedToCopyMetadata'));
}
