import type { Message } from '../transcript/messageTypes';
import { messageSortKey } from './messageSortKey';

export interface TranscriptList {
    /** Newest first. */
    messages: readonly Message[];
    messagesMap: MessageIndex;
}

const PARTS = 128;

/**
 * Messages by id. A change gives a new index that shares all but the touched parts with the old one, because copying
 * the whole of a long transcript for each new message would cost more than everything else that happens to it.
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

/** Ids differ most at their ends. */
function partOf(id: string): number {
    let hash = 0;
    for (let index = Math.max(0, id.length - 4); index < id.length; index++) hash = hash * 31 + id.charCodeAt(index);
    return hash % PARTS;
}

/** Negative when the first one is the newer. */
function compareByAge(first: Message, second: Message): number {
    return messageSortKey(second) - messageSortKey(first) || (second.order ?? 0) - (first.order ?? 0);
}

/** The first place whose message is older than the given one, or as old where `equals` is set. */
function findPlace(messages: readonly Message[], message: Message, equals: boolean): number {
    let low = 0;
    let high = messages.length;
    while (low < high) {
        const middle = (low + high) >>> 1;
        const order = compareByAge(messages[middle]!, message);
        if (order > 0 || (equals && order === 0)) high = middle;
        else low = middle + 1;
    }
    return low;
}

function placeOf(messages: readonly Message[], message: Message): number {
    const start = findPlace(messages, message, true);
    return messages.findIndex(({ id }, place) => place >= start && id === message.id);
}

/**
 * Puts created and changed messages into their places. Among messages of the same age the one that came first stays
 * first. The list is never sorted anew: it is in order, and most calls bring one message.
 */
export function updateTranscriptList(
    list: TranscriptList,
    changed: readonly Message[],
    removedIds: readonly string[] = [],
): TranscriptList {
    const messages = [...list.messages];
    const known = new Map<string, Message | undefined>();
    const held = (id: string) => (known.has(id) ? known.get(id) : list.messagesMap.get(id));

    for (const id of removedIds) {
        const message = held(id);
        if (message) messages.splice(placeOf(messages, message), 1);
        known.set(id, undefined);
    }
    for (const message of changed) {
        const before = held(message.id);
        known.set(message.id, message);
        const place = before && placeOf(messages, before);
        if (place !== undefined && compareByAge(before!, message) === 0) {
            messages[place] = message;
            continue;
        }
        if (place !== undefined) messages.splice(place, 1);
        messages.splice(findPlace(messages, message, false), 0, message);
    }
    return { messages, messagesMap: list.messagesMap.with(changed, removedIds) };
}
