import type { Message } from '@/sync/transcript/messageTypes';
import { deepEqual } from '@/utils/values/deepEqual';
import { type AgentWorkGroupItem, awaitsPermission, type DisplayItem } from '../turns/groupMessages';
import { isGroupOpen, type OpenGroups } from '../turns/openGroups';

/** An item holds all that its row shows. A row renders again only when it gets another item object. */
export type ListItem =
    /** What stands below the newest entry. */
    | { type: 'newest-end'; id: string; controlledByUser: boolean }
    | { type: 'message'; id: string; message: Message; copyText: string | undefined; isAsking: boolean }
    | WorkHeader;

export interface WorkHeader {
    type: 'work-header';
    id: string;
    group: AgentWorkGroupItem;
    isOpen: boolean;
    placement: 'leading' | 'trailing';
}

export const keyOfItem = ({ id }: ListItem): string => id;

/** The list reuses a row's view only for items of the same type. */
export function typeOfItem(item: ListItem): string {
    if (item.type !== 'message') return item.type;
    return item.message.kind === 'tool-call' ? `tool:${item.message.tool.name}` : item.message.kind;
}

/** Turns the displayed items, oldest first, into the list's entries, newest first. */
export function buildEntries(
    displayed: readonly DisplayItem[],
    openGroups: OpenGroups,
    copyTexts: ReadonlyMap<string, string>,
    /** The ids of the tool calls that have a form to fill in below them. */
    openForms: ReadonlySet<string>,
): ListItem[] {
    const items: ListItem[] = [];
    const hasForm = (message: Message) => message.kind === 'tool-call' && openForms.has(message.tool.callId);
    const add = (message: Message) =>
        items.push({
            type: 'message',
            id: message.id,
            message,
            copyText: copyTexts.get(message.id),
            isAsking: awaitsPermission(message) || hasForm(message),
        });
    for (const item of displayed) {
        if (item.type === 'message') {
            add(item.message);
            continue;
        }
        const isOpen = isGroupOpen(openGroups, item);
        const header = { type: 'work-header', group: item, isOpen } as const;
        items.push({ ...header, id: item.id, placement: 'leading' });
        if (!isOpen) continue;
        item.messages.forEach(add);
        items.push({ ...header, id: `${item.id}:collapse`, placement: 'trailing' });
    }
    return items.reverse();
}

/** Messages are compared by identity: the store keeps those that did not change. */
export function showsTheSame(first: ListItem, second: ListItem): boolean {
    if (first.type === 'message' && second.type === 'message') {
        return (
            first.message === second.message && first.copyText === second.copyText && first.isAsking === second.isAsking
        );
    }
    return deepEqual(first, second);
}
