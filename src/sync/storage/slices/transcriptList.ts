import { compareByAge } from '../../transcript/messageSortKey';
import type { Message } from '../../transcript/messageTypes';

export interface TranscriptList {
    /** Newest first. */
    messages: readonly Message[];
    messagesMap: MessageIndex;
}

const PARTS = 128;

/**
 * Messages by id. A change creates a new index, which shares all unchanged parts with the old one: copying the whole
 * index of a long transcript for each new message would cost more than all other work on that message.
 */
export class MessageIndex {
    static readonly empty = new MessageIndex([]);

    private constructor(private readonly parts: readonly (ReadonlyMap<string, Message> | undefined)[]) {}

    get(id: string): Message | undefined {
        return this.parts[partOf(id)]?.get(id);
    }

    with(changed: readonly Message[], removedIds: readonly string[]): MessageIndex {
        const parts = [...this.parts];
        const copies = new Map<number, Map<string, Message>>();
        const part = (id: string) => {
            const number = partOf(id);
            let copy = copies.get(number);
            if (!copy) {
                copy = new Map(parts[number]);
                copies.set(number, copy);
                parts[number] = copy;
            }
            return copy;
        };
        for (const id of removedIds) part(id).delete(id);
        for (const message of changed) part(message.id).set(message.id, message);
        return new MessageIndex(parts);
    }
}

/** Uses the last characters of an id, because ids differ most there. */
function partOf(id: string): number {
    let hash = 0;
    for (let index = Math.max(0, id.length - 4); index < id.length; index++) hash = hash * 31 + id.charCodeAt(index);
    return hash % PARTS;
}

/** The index of the first message that is older than the given one. */
function findPlace(messages: readonly Message[], message: Message): number {
    let low = 0;
    let high = messages.length;
    while (low < high) {
        const middle = (low + high) >>> 1;
        if (compareByAge(messages[middle]!, message) > 0) high = middle;
        else low = middle + 1;
    }
    return low;
}

/**
 * Puts created and changed messages into their places. Among messages of the same age the one that came first stays
 * first. The list is never sorted as a whole: it is in order already, and most calls bring one message.
 */
export function updateTranscriptList(
    { messages, messagesMap }: TranscriptList,
    changed: readonly Message[],
    removedIds: readonly string[] = [],
): TranscriptList {
    const replaced = new Map<Message, Message>();
    const added = new Map<string, Message>();
    const gone = new Set(removedIds.filter((id) => messagesMap.get(id)));
    for (const message of changed) {
        const held = gone.has(message.id) ? undefined : messagesMap.get(message.id);
        if (held && compareByAge(held, message) === 0) {
            replaced.set(held, message);
        } else {
            if (held) {
                gone.add(message.id);
                replaced.delete(held);
            }
            added.set(message.id, message);
        }
    }

    const kept = gone.size > 0 ? messages.filter(({ id }) => !gone.has(id)) : [...messages];
    // A replaced message is mostly one of the newest, which `indexOf` finds first.
    for (const [held, message] of replaced) kept[kept.indexOf(held)] = message;
    return {
        messages: insert(kept, [...added.values()].sort(compareByAge)),
        messagesMap: messagesMap.with(changed, removedIds),
    };
}

/** Fills an array of the final length: one that grows would reserve half as much space again for each new message. */
function insert(messages: readonly Message[], added: readonly Message[]): readonly Message[] {
    if (added.length === 0) return messages;
    const merged = new Array<Message>(messages.length + added.length);
    let from = 0;
    let to = 0;
    for (const message of added) {
        const place = findPlace(messages, message);
        while (from < place) merged[to++] = messages[from++]!;
        merged[to++] = message;
    }
    while (from < messages.length) merged[to++] = messages[from++]!;
    return merged;
}
