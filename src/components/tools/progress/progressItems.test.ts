import { expect, test } from 'vitest';
import { call, callMessage } from '../testing/calls';
import { getShownTodos, getTaskProgress } from './progressItems';

test('hidden calls of a sub-agent are neither shown nor counted', () => {
    const { latest, earlier } = getTaskProgress(
        ['think', 'A', 'B', 'C', 'D', 'Skill'].map((name) => callMessage(call(name))),
    );
    expect([latest.map(({ tool }) => tool.name), earlier]).toEqual([['B', 'C', 'D'], 1]);
});

const todos = [{ content: 'Read', status: 'pending' }];

test.each([
    [{ todos }, 'Done', todos],
    [{ todos }, { newTodos: [] }, []],
    [{ todos: [...todos, { content: 'Odd', status: 'later' }] }, undefined, []],
    [null, { newTodos: todos }, todos],
])('the todos of %j with the result %j', (input, result, shown) => {
    expect(getShownTodos({ input, result })).toEqual(shown);
});
