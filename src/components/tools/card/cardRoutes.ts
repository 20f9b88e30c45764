import { getFileRoute } from '@/sync/files/fileAddress';
import { spellWholePath } from '@/sync/files/sessionFileLinks';
import { getSessionRoute } from '@/utils/addresses/notificationRouting';
import { knownTools } from '../words/knownTools';
import { getCallFile } from '../words/toolLabels';
import type { CardLook } from './cardLook';
import type { ToolViewProps } from './toolViewProps';

/** Where a tap on the header leads. */
export function getCardRoute(
    { tool, sessionId, messageId }: ToolViewProps,
    { kind, mark }: Pick<CardLook, 'kind' | 'mark'>,
): string | undefined {
    if (!sessionId) return undefined;
    // A row does not show what the call changes, and a call that failed or was refused has a reason to tell. Both open
    // the call's page, which links to the file.
    const isAllShown = kind === 'card' && mark !== 'failed' && mark !== 'refused';
    const path = isAllShown && knownTools.get(tool.name)?.opensFile ? getCallFile(tool) : undefined;
    if (path) return getFileRoute(sessionId, spellWholePath(path));
    return messageId ? getMessageRoute(sessionId, messageId) : undefined;
}

export function getMessageRoute(sessionId: string, messageId: string, file?: string): string {
    // Half of a character pair would make the encoder throw.
    const query = file === undefined ? '' : `?file=${encodeURIComponent(file.replace(/\p{Surrogate}/gu, '\uFFFD'))}`;
    return `${getSessionRoute(sessionId)}/message/${encodeURIComponent(messageId)}${query}`;
}
