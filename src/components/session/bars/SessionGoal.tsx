import { useState } from 'react';
import { useKept } from '@/hooks/useKept';
import { Modal } from '@/modal/Modal';
import { sessionGoalAction } from '@/sync/ops/sessionCalls';
import { type ActiveAgentGoal, type AgentGoalAction, performAgentGoalAction } from '@/sync/sessions/agentProgress';
import { t } from '@/text/t';
import { errorMessage } from '@/utils/errors/errorMessage';
import { summarizeError } from '@/utils/errors/errorSummary';
import { AgentGoalBar } from './AgentGoalBar';

const promptEditGoal = (defaultValue: string) =>
    Modal.prompt(t('components.agentGoalBar.editGoal'), undefined, {
        placeholder: t('components.agentGoalBar.currentGoal'),
        defaultValue,
        cancelText: t('common.cancel'),
        confirmText: t('common.save'),
    });

/** A goal that the computer has refused or not answered. It is kept, so that its text can be edited again. */
interface Unsaved {
    text: string;
    /** The goal that this text should have replaced. If the session has another goal by now, the text is outdated. */
    replaces: string;
}

/** The bar of a session's goal, with its actions. It shows a new goal only once the computer reports that goal. */
export function SessionGoal({ sessionId, goal }: { sessionId: string; goal: ActiveAgentGoal }) {
    const [inFlightAction, setInFlight] = useState<AgentGoalAction | null>(null);
    const [unsaved, setUnsaved] = useKept<Unsaved>(`unsaved goal ${sessionId}`);
    const perform = (action: AgentGoalAction) =>
        void performAgentGoalAction({
            action,
            currentGoalText: goal.text,
            promptEditGoal: async (current) => {
                const text = await promptEditGoal(unsaved?.replaces === current ? unsaved.text : current);
                setUnsaved(() => undefined);
                return text;
            },
            dispatchGoalAction: async (sent, text) => {
                if (text) setUnsaved(() => ({ text, replaces: goal.text }));
                await sessionGoalAction(sessionId, sent, text);
                if (text) setUnsaved(() => undefined);
            },
            setInFlight,
            onError: (error) => {
                console.error('Failed to perform goal action', summarizeError(error));
                const title = t(`components.agentGoalBar.${action === 'edit' ? 'editGoal' : 'clearGoal'}`);
                Modal.alert(title, errorMessage(error), [{ text: t('common.ok'), style: 'cancel' }]);
            },
        });
    // The computer has no call that stops a goal, so the stop button is left out.
    const offered = { ...goal, capabilities: { ...goal.capabilities, stop: false } };
    return <AgentGoalBar goal={offered} onAction={perform} inFlightAction={inFlightAction} />;
}
