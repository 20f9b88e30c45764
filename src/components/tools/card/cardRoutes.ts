import { getFileRoute } from '@/sync/files/fileAddress';
import { spellWholePath } from '@/sync/files/sessionFileLinks';
import { getSessionRoute } from '@/utils/addresses/notificationRouting';
import { fieldsOf } from '@/utils/values/fields';
import { nonEmptyText } from '../words/inputValues';
import { isAwaitingPermission } from '../words/isAwaitingPermission';
import type { CardLook } from './cardLook';
import type { ToolViewProps } from './toolViewProps';

const OPENS_FILE = new Set(['Edit', 'MultiEdit', 'Write']);

/** Where a tap on the header leads. */
export function getCardRoute(
    { tool, sessionId, messageId }: ToolViewProps,
    form: CardLook['kind'],
): string | undefined {
    if (!sessionId) return undefined;
    // A row shows no diff, and neither does the file: what is to be allowed can then be read on the call's page alone.
    const opensFile = OPENS_FILE.has(tool.name) && !(form === 'row' && isAwaitingPermission(tool));
    const path = opensFile ? nonEmptyText(fieldsOf(tool.input).file_path) : undefined;
    if (path) return getFileRoute(sessionId, spellWholePath(path));
    return messageId ? getMessageRoute(sessionId, messageId) : undefined;
}

export function getMessageRoute(sessionId: string, messageId: string, file?: string): string {
    // Half of a character pair would make the encoder throw.
    const query = file === undefined ? '' : `?file=${encodeURIComponent(file.replace(/\p{Surrogate}/gu, '\uFFFD'))}`;
    return `${getSessionRoute(sessionId)}/message/${encodeURIComponent(messageId)}${query}`;
}
