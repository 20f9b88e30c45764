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

/** What the computer has not taken: it has refused, or has not answered. */
interface Unsaved {
    text: string;
    /** The goal that it was to replace. Beside any other goal it is out of date. */
    replaces: string;
}

/** Joins the goal's bar to the computer. It changes only when the computer tells of a new goal. */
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
    // No call stops a goal, so there is no button for it.
    const offered = { ...goal, capabilities: { ...goal.capabilities, stop: false } };
    return <AgentGoalBar goal={offered} onAction={perform} inFlightAction={inFlightAction} />;
}
