/*
 * Plays one turn in which a list of four steps is rewritten until all are completed. Each pass
 * sends the whole list, together with the list of the pass before it.
 */
import { finishedTool } from '../../agent/toolbox';
import type { Scene } from '../scene';

const STEPS = ['Read the code', 'Write the test', 'Make it pass', 'Clean up'];

export const todo: Scene = {
    name: 'todo',
    help: 'A todo list that the agent works through',
    run: async (computer) => {
        const session = await computer.idleSession();
        let oldTodos: unknown[] = [];
        await session.play(async (turn) => {
            // Runs five times for four steps. At done = 1 the first is completed, the second in
            // progress and the others pending; at done = 4 no index equals done, so all are
            // completed.
            for (let done = 0; done <= STEPS.length; done++) {
                const newTodos = STEPS.map((content, index) => ({
                    content,
                    status: index < done ? 'completed' : index === done ? 'in_progress' : 'pending',
                }));
                const outcome = { text: 'Todos have been modified', structured: { oldTodos, newTodos } };
                await turn.use(finishedTool('TodoWrite', { todos: newTodos }, outcome));
                // Must come after the call, whose outcome still needs the former list; the first
                // outcome has an empty one.
                oldTodos = newTodos;
            }
        });
        return `Four todos done in session ${session.id}`;
    },
};
