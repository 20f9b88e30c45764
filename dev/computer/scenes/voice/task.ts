/*
 * Writes the status of a task into the session. The given word is parsed first, so one that the
 * schema rejects never reaches the state.
 */
import { TaskStateSchema } from '@/wire/taskStatus';
import type { Scene } from '../scene';

export const task: Scene = {
    name: 'task',
    usage: 'accepted|running|needs_input|done|failed|cancelled [note]',
    help: 'The state of the task that a voice command began',
    run: async (computer, [given = 'running', note = 'Running the tests']) => {
        const session = await computer.session();
        const taskState = TaskStateSchema.parse(given);
        await session.record.updateState((state) => {
            // The status is built anew each time, so the progress of a running task is gone once
            // it is done. The ref is kept if there is one, and later calls then move the same task
            // on.
            const progress = taskState === 'running' ? { progress: 0.4 } : {};
            state.taskStatus = {
                ref: state.taskStatus?.ref ?? computer.pace.id(),
                state: taskState,
                note,
                ...progress,
            };
        });
        return `The task of session ${session.id} is ${taskState}`;
    },
};
