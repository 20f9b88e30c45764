import { useMemo } from 'react';
import { isInteractiveQuestionToolName } from '@/components/tools/words/toolCategories';
import type { Message } from '@/sync/transcript/messageTypes';
import { isConfirmedUserMessage, splitTurns } from './assignTurns';
import { isInvisibleMessage } from './messageVisibility';

/** What the agent did in a turn before it answered. */
export interface AgentWorkGroupItem {
    type: 'agent-work-group';
    /** Made from the id of the turn's answer, so that a newer answer in the same turn makes another group. */
    id: string;
    /** The last message of the user before this work, also if the agent has gone on unasked since. */
    turnUserMessageId: string | null;
    /** Oldest first. */
    messages: Message[];
    hasPendingPermission: boolean;
    startedAt: number;
    completedAt: number;
}

export type DisplayItem = { type: 'message'; id: string; message: Message } | AgentWorkGroupItem;

interface GroupingOptions {
    /** False while the newest turn runs. */
    collapseCurrentTurn?: boolean;
}

/** What the person wrote, attached or must answer stays in sight. */
function canFold(message: Message): boolean {
    if (message.kind !== 'tool-call') return message.kind !== 'user-text';
    const name = message.tool.name;
    return name !== 'file' && !isInteractiveQuestionToolName(name);
}

export const awaitsPermission = (message: Message) =>
    message.kind === 'tool-call' && message.tool.permission?.status === 'pending';

function workGroupOf(turn: Message[], turnUserMessageId: string | null): AgentWorkGroupItem | null {
    const candidates = turn.filter(canFold);
    const position = candidates.findLastIndex(({ kind }) => kind === 'agent-text');
    const answer = candidates[position];
    const messages = candidates.slice(0, position);
    if (!answer || messages.length === 0) return null;
    const all = [answer, ...messages];
    // The computer's clock tells how long the work took. The relay may have got all these messages at once, as of a
    // conversation that was copied.
    const isTimed = all.every(({ writtenAt }) => writtenAt !== undefined);
    const times = all.map(({ createdAt, writtenAt }) => (isTimed ? writtenAt! : createdAt));
    return {
        type: 'agent-work-group',
        id: `work-${answer.id}`,
        turnUserMessageId,
        messages,
        hasPendingPermission: messages.some(awaitsPermission),
        startedAt: times.reduce((earliest, time) => Math.min(earliest, time)),
        completedAt: times[0]!,
    };
}

/**
 * Turns messages, newest first, into the items to display, oldest first. A group stands where its oldest member stood.
 */
export function groupMessagesForDisplay(
    messages: readonly Message[],
    isGrouping = true,
    { collapseCurrentTurn = true }: GroupingOptions = {},
): DisplayItem[] {
    const items: DisplayItem[] = [];
    let lastAsked: string | null = null;
    const turns = isGrouping ? splitTurns(messages) : [messages];
    for (const [number, turn] of [...turns.entries()].reverse()) {
        const visible = turn.filter((message) => !isInvisibleMessage(message)).reverse();
        lastAsked = visible.find(isConfirmedUserMessage)?.id ?? lastAsked;
        const group = isGrouping && (number > 0 || collapseCurrentTurn) ? workGroupOf(visible, lastAsked) : null;
        const folded = new Set(group?.messages);
        for (const message of visible) {
            if (!folded.has(message)) items.push({ type: 'message', id: message.id, message });
            else if (message === group?.messages[0]) items.push(group);
        }
    }
    return items;
}

export function useGroupedMessages(
    messages: readonly Message[],
    isGrouping = true,
    { collapseCurrentTurn = true }: GroupingOptions = {},
): DisplayItem[] {
    return useMemo(
        () => groupMessagesForDisplay(messages, isGrouping, { collapseCurrentTurn }),
        [messages, isGrouping, collapseCurrentTurn],
    );
}
