import { PENDING_SORT_OFFSET } from '../messageSortKey';
import type {
    Message,
    NormalizedMessage,
    NormalizedUserMessage,
    ReducerOptions,
    UserMessageServerId,
} from '../messageTypes';
import { noteCommand } from './commands';
import { convertReducerMessageToMessage } from './convert';
import { addEntry, changeTool, type Fold, findMainCall, inReadingOrder, touch } from './entries';
import { noteWords } from './repetitions';
import type { Receipt, ReducerMessage, ReducerState } from './state';
import type { TracedMessage } from './tracer';

/**
 * The user's own messages. They show at once under their local id; the relay's id and the agent's receipt, which names
 * that id, follow in any order.
 */

/** For a message that stands as the newest one until the agent has accepted or rejected it. */
function heldSince(createdAt: number): Pick<ReducerMessage, 'pending' | 'sortAt'> {
    return { pending: true, sortAt: createdAt + PENDING_SORT_OFFSET };
}

/** True for a record of this device that the relay has not sent back yet. Only the relay gives records a number. */
export const isUnsent = ({ id, localId, seq }: NormalizedMessage): true | undefined =>
    (id === localId && seq === undefined) || undefined;

export function addUserMessage(
    fold: Fold,
    record: NormalizedUserMessage & TracedMessage,
    { holdUserMessagesUntilAccepted }: ReducerOptions,
): void {
    const { state } = fold;
    const { id, localId, createdAt, order, meta, claudeUuid, codexItemId, author } = record;
    const held = holdUserMessagesUntilAccepted && (id === localId || meta?.expectsAcceptance);
    const entry = addEntry(fold, {
        realID: id,
        role: 'user',
        createdAt,
        order,
        meta,
        text: record.content.text,
        localId,
        claudeUuid,
        codexItemId,
        author,
        isUnsent: isUnsent(record),
        ...(held && heldSince(createdAt)),
    });
    state.messageIds.set(id, entry.id);
    noteWords(fold, entry, record);
    noteCommand(fold, entry, record);
    if (localId) {
        state.localIds.set(localId, entry.id);
        const serverId = state.unmatchedAckServerIds.get(localId);
        if (serverId !== undefined) {
            state.unmatchedAckServerIds.delete(localId);
            joinUserMessageServerId(fold, serverId, entry.id);
        }
    }
    settleFromWaitingReceipt(fold, id, entry.id);
}

/**
 * Joins the relay's copy of a message to the one that is already shown, which takes the copy's id and time: all other
 * messages are sorted by the relay's clock. Returns false if the message is not shown yet.
 */
export function joinShownCopy(
    fold: Fold,
    { id, localId, createdAt, order }: NormalizedUserMessage & TracedMessage,
    settled: Set<string>,
): boolean {
    const displayId = localId === null ? undefined : fold.state.localIds.get(localId);
    if (displayId === undefined) return false;
    const entry = fold.state.messages.get(displayId);
    if (entry && id !== localId && (entry.isUnsent || entry.createdAt !== createdAt)) {
        Object.assign(entry, { createdAt, order, isUnsent: undefined, ...(entry.pending && heldSince(createdAt)) });
        touch(fold, entry);
    }
    if (joinUserMessageServerId(fold, id, displayId)) settled.add(displayId);
    return true;
}

/**
 * Moves a picture that was sent from here to where the relay has it. The relay's copy of the record has the same id, so
 * everything else about it is known.
 */
export function placeShownPicture(fold: Fold, record: NormalizedMessage): void {
    const { id, localId, seq, storedAt: createdAt = record.createdAt } = record;
    const entry = id === localId && seq !== undefined ? findMainCall(fold.state, id) : undefined;
    if (!entry || (!entry.isUnsent && entry.createdAt === createdAt)) return;
    Object.assign(entry, { createdAt, order: seq, isUnsent: undefined });
    changeTool(fold, entry, { createdAt });
}

/** True when a receipt had been waiting for this id. */
function joinUserMessageServerId(fold: Fold, serverId: string, displayId: string): boolean {
    const { messageIds, messages } = fold.state;
    if (!messageIds.has(serverId)) messageIds.set(serverId, displayId);
    const entry = messages.get(displayId);
    if (entry?.gaveUp) {
        // The message has reached the relay after all, and only the relay's answer was lost. So it is shown again as
        // before this app gave up.
        const before = entry.gaveUp === 'held' ? heldSince(entry.createdAt) : { sortAt: undefined };
        for (const picture of entry.movedPictures ?? []) {
            picture.sortAt = undefined;
            touch(fold, picture);
        }
        Object.assign(entry, { gaveUp: undefined, sendError: undefined, movedPictures: undefined, ...before });
        touch(fold, entry);
    }
    return settleFromWaitingReceipt(fold, serverId, displayId);
}

function settleFromWaitingReceipt(fold: Fold, recordId: string, displayId: string): boolean {
    const receipt = fold.state.pendingReceipts.get(recordId);
    if (!receipt) return false;
    fold.state.pendingReceipts.delete(recordId);
    return settleUserMessage(fold, displayId, recordId, receipt);
}

/**
 * Applies a receipt to the user's message, which moves to the receipt's time, even if the message was never shown as
 * pending. Only the agent's first receipt counts.
 */
function settleUserMessage(fold: Fold, displayId: string, ref: string, receipt: Receipt): boolean {
    const { createdAt, error } = receipt;
    const entry = fold.state.messages.get(displayId);
    if (entry?.role !== 'user') return false;
    // Agents only know the relay's id. A receipt with the local id comes from this app, when it has given up sending.
    const isOurs = error !== undefined && ref === entry.localId;
    if (isOurs && entry.gaveUp) moveGivenUp(fold, entry, receipt);
    if (!(entry.pending || entry.sortAt === undefined)) return false;
    const gaveUp = isOurs ? (entry.pending ? 'held' : 'shown') : undefined;
    Object.assign(entry, { isUnsent: undefined, pending: false, sortAt: createdAt, sendError: error, gaveUp });
    // The relay may give the receipt the same time as the end of the answer before it.
    if (!isOurs) entry.sortOrder = receipt.order;
    touch(fold, entry);
    return true;
}

/** Moves a message that was given up to the newest end, because its writer has not seen yet that it was not sent. */
function moveGivenUp(fold: Fold, entry: ReducerMessage, { createdAt, pictures = [] }: Receipt): void {
    entry.movedPictures = pictures.flatMap((id) => findMainCall(fold.state, id) ?? []);
    for (const shown of [entry, ...entry.movedPictures]) {
        Object.assign(shown, { sortAt: createdAt, isUnsent: undefined });
        touch(fold, shown);
    }
}

export function takeReceipt(fold: Fold, ref: string, receipt: Receipt, settled: Set<string>): void {
    const { messageIds, pendingReceipts } = fold.state;
    const displayId = messageIds.get(ref);
    if (displayId !== undefined) {
        if (settleUserMessage(fold, displayId, ref, receipt)) settled.add(displayId);
        return;
    }
    const held = pendingReceipts.get(ref);
    if (!held || inReadingOrder(receipt, held) < 0) pendingReceipts.set(ref, receipt);
}

/** Gives the messages that this app sent their ids at the relay, and returns the messages that this has changed. */
export function registerUserMessageServerIds(state: ReducerState, pairs: readonly UserMessageServerId[]): Message[] {
    const fold: Fold = { state, changed: new Set() };
    for (const { localId, serverId } of pairs) {
        const displayId = state.localIds.get(localId);
        if (displayId === undefined) state.unmatchedAckServerIds.set(localId, serverId);
        else joinUserMessageServerId(fold, serverId, displayId);
    }
    return convertChanged(fold);
}

/**
 * Places messages that stand below all others by the time at which they were written here. The relay's copy may lie in a
 * part of the transcript that is not loaded, and brings the exact time.
 */
export function placePosted(state: ReducerState, ids: readonly string[]): Message[] {
    const fold: Fold = { state, changed: new Set() };
    for (const id of ids) {
        const entry = state.messages.get(id);
        if (!entry?.isUnsent) continue;
        entry.isUnsent = undefined;
        touch(fold, entry);
    }
    return convertChanged(fold);
}

/**
 * Removes records that were not sent, by their local ids. They may be shown again later under the same ids. Returns the
 * ids of the messages that showed them.
 */
export function withdrawRecords(state: ReducerState, localIds: ReadonlySet<string>): string[] {
    const withdrawn: string[] = [];
    for (const [displayId, { realID, tool }] of state.messages) {
        if (realID === null || !localIds.has(realID)) continue;
        withdrawn.push(displayId);
        state.messages.delete(displayId);
        state.messageIds.delete(realID);
        state.localIds.delete(realID);
        state.tracer.seenIds.delete(realID);
        if (tool) state.toolIdToMessageId.delete(tool.callId);
    }
    return withdrawn;
}

export function convertChanged({ state, changed }: Fold): Message[] {
    return [...changed].flatMap((id) => {
        const entry = state.messages.get(id);
        return (entry && convertReducerMessageToMessage(entry, state)) ?? [];
    });
}
