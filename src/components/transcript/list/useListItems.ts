/*
 * Turns the window of messages into the rows of the list. Messages are grouped for display, while
 * the finished turns separately yield the texts to copy; both meet in buildEntries, together with
 * the open groups and the agent's forms. Keepers hold the previous results, so that equal content
 * can keep its identity from one rendering to the next.
 */
import { useMemo, useState } from 'react';
import { selectInlineForms } from '@/sync/agents/agentQuestions';
import { usesControlledSessionUi } from '@/sync/agents/kezCapabilities';
import type { Session } from '@/sync/records';
import { useSetting } from '@/sync/storage/hooks/accountHooks';
import type { Message } from '@/sync/transcript/messageTypes';
import { keepEntries } from '@/utils/values/keepEntries';
import { isConfirmedUserMessage } from '../turns/assignTurns';
import { useGroupedMessages } from '../turns/groupMessages';
import { buildAgentTurnCopyTextByMessageId, withoutRunningTurn } from '../turns/turnCopyText';
import { useOpenGroups } from '../turns/useOpenGroups';
import { buildEntries, keyOfItem, type ListItem, showsTheSame } from './listItems';
import { keepMembers } from './renderWindow';

/**
 * Both variables live as long as the component and are replaced during rendering, without causing
 * another one.
 */
function createKeepers() {
    let finished: readonly Message[] = [];
    let items: ListItem[] = [];
    return {
        keepFinished: (next: readonly Message[]) => {
            finished = keepMembers(finished, next);
            return finished;
        },
        keepItems: (next: ListItem[]) => {
            items = keepEntries(items, next, keyOfItem, showsTheSame);
            return items;
        },
    };
}

/** The rows of the list, newest first, and the function that opens and closes a work group. */
export function useListItems(session: Session, window: readonly Message[], isActive: boolean) {
    // The initializer runs once per mounted list, so keepItems stays the same function and never
    // upsets the memo below.
    const [{ keepFinished, keepItems }] = useState(createKeepers);
    const { thinking, agentState, metadata } = session;
    // An open request counts as a running turn even when the agent is not thinking. Missing
    // requests count as none.
    const isTurnRunning = thinking === true || Object.keys(agentState?.requests ?? {}).length > 0;
    const controlledByUser = usesControlledSessionUi(metadata) && agentState?.controlledByUser === true;

    const displayed = useGroupedMessages(window, useSetting('groupToolCalls'), { collapseCurrentTurn: !isTurnRunning });
    // The window is newest first, so the first match is the latest confirmed user message.
    const runningTurn = isTurnRunning ? window.find(isConfirmedUserMessage) : undefined;
    const { openGroups, toggle } = useOpenGroups(isActive, runningTurn?.id ?? null);

    // While the agent works, the finished turns stay the same, and their texts are not joined again.
    const { messages, currentTurnComplete } = withoutRunningTurn(window, isTurnRunning);
    // useMemo compares by identity: an equal list in a new array would have the texts built again.
    const finished = keepFinished(messages);
    const copyTexts = useMemo(
        () => buildAgentTurnCopyTextByMessageId(finished, { currentTurnComplete }),
        [finished, currentTurnComplete],
    );

    const openForms = useMemo(() => selectInlineForms(agentState), [agentState]);
    const items = useMemo(() => {
        const end: ListItem = { type: 'newest-end', id: 'newest-end', controlledByUser };
        return keepItems([end, ...buildEntries(displayed, openGroups, copyTexts, openForms)]);
    }, [keepItems, controlledByUser, displayed, openGroups, copyTexts, openForms]);
    return { items, toggle };
}
