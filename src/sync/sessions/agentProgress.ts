import type { AgentState } from '@/wire/agentState';
import type { TaskStatus } from '@/wire/taskStatus';
import type { Session } from '../records';

/** What an agent reports of its progress: the goal that it works towards, and the state of a task. */

export type ActiveAgentGoal = Extract<NonNullable<AgentState['agentGoalStatus']>, { status: 'active' }>;

/** Hides the goal of an agent that is offline, and a goal that belongs to an earlier conversation of the session. */
export function resolveVisibleAgentGoalStatus({
    agentState,
    presence,
    metadata,
}: Pick<Session, 'agentState' | 'presence' | 'metadata'>): ActiveAgentGoal | null {
    const goal = agentState?.agentGoalStatus;
    if (goal?.status !== 'active' || presence !== 'online') return null;
    const expected = goal.source === 'claude' ? metadata?.claudeSessionId : metadata?.codexThreadId;
    return expected?.trim() && goal.sourceSessionId === expected ? goal : null;
}

export type AgentGoalAction = 'edit' | 'stop' | 'clear';

export async function performAgentGoalAction(given: {
    action: AgentGoalAction;
    currentGoalText: string;
    promptEditGoal: (current: string) => Promise<string | null>;
    dispatchGoalAction: (action: 'edit' | 'clear', objective?: string) => Promise<unknown>;
    setInFlight: (action: AgentGoalAction | null) => void;
    onError?: (error: unknown) => void;
}): Promise<void> {
    const { action, currentGoalText } = given;
    // The agent offers no call to stop a goal.
    if (action === 'stop') return;
    const objective = action === 'edit' ? (await given.promptEditGoal(currentGoalText))?.trim() : undefined;
    if (action === 'edit' && (!objective || objective === currentGoalText.trim())) return;
    given.setInFlight(action);
    try {
        await given.dispatchGoalAction(action, objective);
    } catch (error) {
        given.onError?.(error);
    } finally {
        given.setInFlight(null);
    }
}

type TaskState = TaskStatus['state'];

export const TERMINAL_TASK_STATES: readonly TaskState[] = ['done', 'failed', 'cancelled'];

export const isTerminalTaskState = (state: TaskState): boolean => TERMINAL_TASK_STATES.includes(state);

export const shouldShowTaskStatus = (status: TaskStatus | null | undefined): status is TaskStatus => !!status?.ref;

/** Hides an unfinished task of an agent that is offline: nobody works on it. */
export function resolveVisibleTaskStatus({
    agentState,
    presence,
}: Pick<Session, 'agentState' | 'presence'>): TaskStatus | null {
    const task = agentState?.taskStatus;
    if (!shouldShowTaskStatus(task)) return null;
    return presence === 'online' || isTerminalTaskState(task.state) ? task : null;
}

export const taskStatusLabelKey = (state: TaskState) => `taskStatus.state.${state}` as const;

export function taskStatusTone(state: TaskState): 'success' | 'error' | 'warning' | 'default' {
    if (state === 'done') return 'success';
    if (state === 'failed') return 'error';
    return state === 'cancelled' ? 'warning' : 'default';
}
