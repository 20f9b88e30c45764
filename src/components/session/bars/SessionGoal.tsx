import { useRef, useState } from 'react';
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

/** Joins the goal's bar to the computer. It changes only when the computer tells of a new goal. */
export function SessionGoal({ sessionId, goal }: { sessionId: string; goal: ActiveAgentGoal }) {
    const [inFlightAction, setInFlight] = useState<AgentGoalAction | null>(null);
    /** What the computer has not taken. The next dialog offers it again. */
    const unsaved = useRef<string>(null);
    const perform = (action: AgentGoalAction) =>
        void performAgentGoalAction({
            action,
            currentGoalText: goal.text,
            promptEditGoal: async (current) => {
                unsaved.current = await promptEditGoal(unsaved.current ?? current);
                return unsaved.current;
            },
            dispatchGoalAction: async (...sent) => {
                await sessionGoalAction(sessionId, ...sent);
                unsaved.current = null;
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
