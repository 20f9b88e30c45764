/*
 * Takes a batch through a fixed series of passes over one shared state and returns what the batch
 * changed. Records are traced and split into the main transcript and the work of sub-agents; the
 * main ones are screened, and the blocks of those that remain are folded by kind, with permissions
 * first, then texts, calls and results. The passes change `state` in place and note the touched
 * entries in `fold.changed`, from which the returned messages are made at the end. A caller
 * therefore has to pass the same state again with its next batch.
 */
import type { AgentState } from '@/wire/agentState';
import type { NormalizedMessage, ReducerOptions, ReducerResult } from '../messageTypes';
import { markRepeatedCommands } from './commands';
import { addEntry, addText, blocksOf, type Fold, findMainCall, findStartedCall, touch } from './entries';
import { foldPermissions } from './permissions';
import { noteWords, takeOutRepetitions } from './repetitions';
import { type AgentRecord, type Line, screenRecords } from './screening';
import { foldSidechains, isSidechainRecord, takeBackStrays } from './sidechains';
import type { ReducerState } from './state';
import { matchSubagents } from './subagents';
import { foldToolCall } from './toolCalls';
import { foldToolResult, takeEarlyResult, takeLaterResults } from './toolResults';
import { traceMessages } from './tracer';
import { processUsageData } from './usage';
import { addUserMessage, convertChanged, joinShownCopy, placeShownPicture } from './userMessages';

export { createReducer, type ReducerState } from './state';
export { placePosted, registerUserMessageServerIds, withdrawRecords } from './userMessages';

/**
 * Folds new records, or only a new agent state, into the transcript that `state` holds. The records may come one by one
 * or in pages, newest page first: the transcript ends up the same.
 */
export function reducer(
    state: ReducerState,
    records: readonly NormalizedMessage[],
    agentState?: AgentState | null,
    options: ReducerOptions = {},
): ReducerResult {
    // Starts empty with each call, while `state` carries over. An entry that a pass alters without
    // noting it here would not reach the caller.
    const fold: Fold = { state, changed: new Set() };
    const settled = new Set<string>();
    for (const record of records) {
        state.oldestAt = Math.min(state.oldestAt, record.createdAt);
        placeShownPicture(fold, record);
    }
    const traced = traceMessages(state.tracer, records);
    // Gives the ids of calls whose group of work has changed. They are touched near the end, once
    // the children are in place.
    const regrouped = matchSubagents(state.subagents, traced);
    const sidechains = traced.filter(isSidechainRecord);
    // Work of a sub-agent may have been on show in the main transcript until its call was loaded.
    // What leaves it now opens the list of removed ids, and takeOutRepetitions adds to that list
    // below.
    const removedMessageIds = takeBackStrays(state, sidechains);
    const main = traced.filter((record) => !isSidechainRecord(record));
    const { spoken, lines, events, hasReadyEvent } = screenRecords(fold, main, settled);
    for (const line of lines) addLine(fold, line);

    const blocks = spoken.flatMap((record) => (record.role === 'agent' ? blocksOf(record) : []));
    const calls = blocks.flatMap(({ record, order, block }) =>
        block.type === 'tool-call' ? { record, order, block } : [],
    );
    // Kept to see whether foldPermissions puts another state in its place. The comparison is by
    // identity, so results are looked up again just when that happened.
    const { agentState: heldState } = state;
    // The calls of this batch are not folded yet, so their ids are handed over to tell which
    // requests are about to get their record.
    foldPermissions(fold, agentState, new Set(calls.map(({ block }) => block.id)), options.hasMoreOlder);
    if (state.agentState !== heldState) takeLaterResults(fold);
    // Screening already tried to join user records, but before this batch had added any message.
    // Of two copies in one batch, the second can meet the first only here.
    for (const record of spoken) {
        if (record.role === 'agent') foldTexts(fold, record);
        else if (!joinShownCopy(fold, record, settled)) addUserMessage(fold, record, options);
    }
    // All calls go before the results, so that a result finds its call even if both are new.
    for (const call of calls) foldToolCall(fold, call);
    for (const { record, block } of blocks) {
        if (block.type === 'tool-result') foldToolResult(fold, record, block);
    }
    // Covers pages that arrive newest first: a result at 7 was kept by an earlier batch, and its
    // call at 6 is folded now.
    for (const { block } of calls) takeEarlyResult(fold, findMainCall(state, block.id), block.id);
    // Follows the main calls because the work hangs under them, and the call may be part of this
    // same batch.
    foldSidechains(fold, sidechains);
    for (const callId of regrouped) {
        const call = findStartedCall(state, callId);
        if (call) touch(fold, call);
    }
    for (const line of events) addLine(fold, line);
    // Has to follow the passes that add texts, since it looks for repetitions among the changed
    // entries, and to precede the conversion, since it deletes entries and may mark an original as
    // the end of its turn.
    removedMessageIds.push(...takeOutRepetitions(fold));
    markRepeatedCommands(fold);

    // Keys without content are left out, so a batch that changes nothing in a fresh state returns
    // just { messages: [] }.
    return {
        messages: convertChanged(fold),
        ...(removedMessageIds.length > 0 && { removedMessageIds }),
        ...latestFigures(state),
        ...(hasReadyEvent && { hasReadyEvent }),
        ...(settled.size > 0 && { settledMessageIds: [...settled] }),
    };
}

function addLine(fold: Fold, { record, event }: Line): void {
    const { id: realID, createdAt, writtenAt, order, meta, turn } = record;
    addEntry(fold, { realID, role: 'agent', createdAt, writtenAt, order, meta, turn, event });
}

/**
 * Marks the record as known even if it has no text, for instance when it carries nothing but
 * usage; screenRecords then skips it next time. Calls and results in the same record are left to
 * the other passes.
 */
function foldTexts(fold: Fold, record: AgentRecord): void {
    fold.state.messageIds.set(record.id, record.id);
    const { usage, isSidechain } = record;
    // What a sub-agent reads does not fill the session's own context.
    if (usage && !isSidechain) processUsageData(fold.state, usage, record.createdAt, record.order);
    for (const { order, block } of blocksOf(record)) {
        if (block.type === 'text') noteWords(fold, addText(fold, record, order, block), record);
        else if (block.type === 'thinking') addText(fold, record, order, block);
    }
}

/**
 * Returns the figures held by the state, whether or not this batch changed them. A missing key
 * means that none are known, whereas a reset leaves an empty list and a size of 0.
 */
function latestFigures({ latestTodos, latestUsage }: ReducerState): Pick<ReducerResult, 'todos' | 'usage'> {
    const figures: Pick<ReducerResult, 'todos' | 'usage'> = {};
    if (latestTodos) figures.todos = latestTodos.todos;
    if (latestUsage) {
        const { timestamp: _, ...usage } = latestUsage;
        figures.usage = usage;
    }
    return figures;
}
