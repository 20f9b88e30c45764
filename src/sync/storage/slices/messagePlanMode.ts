import type { NormalizedMessage } from '../../transcript/messageTypes';

const planModeTools = new Map([
    ['EnterPlanMode', true],
    ['enter_plan_mode', true],
    ['ExitPlanMode', false],
    ['exit_plan_mode', false],
]);

/** Whether the agent last went into plan mode or out of it; null when the messages tell of neither. */
export function messagePlanMode(messages: readonly NormalizedMessage[]): boolean | null {
    let planMode: boolean | null = null;
    for (const message of messages) {
        if (message.role !== 'agent') continue;
        for (const block of message.content) {
            if (block.type === 'tool-call') planMode = planModeTools.get(block.name) ?? planMode;
        }
    }
    return planMode;
}
