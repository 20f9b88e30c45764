/*
 * Checks the permission answers and the functions behind the question form as plain data, without
 * drawing a component. The permission tests compare only the kinds, in their order on the screen,
 * so labels and payloads may change without breaking them. The form tests follow a choice from the
 * tap to the text that is sent, and a result back to the answers.
 */
import { expect, test } from 'vitest';
import type { ToolPermission } from '@/sync/transcript/messageTypes';
import {
    answersByQuestionText,
    answersOf,
    choose,
    type FormChoices,
    isFormComplete,
    readAskedQuestions,
    readGivenAnswers,
} from './formQuestions';
import { getGivenAnswers, getPermissionAnswers } from './permissionAnswers';

// The rows for Codex show that the tool name or the flavor alone decides, and 'edit' shows that a
// name outside the known editors gets 'forTool'.
test.each([
    ['NotebookEdit', 'claude', 'yes allEdits no'],
    ['exit_plan_mode', 'claude', 'yes allEdits everything no'],
    ['edit', 'gemini', 'yes forTool no'],
    ['', 'claude', 'yes no'],
    ['CodexPatch', 'claude', 'yes forSession stop'],
    ['Edit', 'codex', 'yes forSession stop'],
])('%j in a %s session offers: %s', (toolName, flavor, kinds) => {
    expect(getPermissionAnswers({ toolName, toolInput: {}, flavor }).map(({ kind }) => kind)).toEqual(kinds.split(' '));
});

test('an answer whose mode the session lacks is not on offer', () => {
    // Only bypassPermissions is known here, so Edit swaps 'allEdits' for 'forTool', while the plan
    // tool just loses it.
    const request = { toolInput: {}, flavor: 'agy', offersMode: (mode: string) => mode === 'bypassPermissions' };
    const kinds = (toolName: string) => getPermissionAnswers({ ...request, toolName }).map(({ kind }) => kind);
    expect([kinds('Edit'), kinds('ExitPlanMode')]).toEqual([
        ['yes', 'forTool', 'no'],
        ['yes', 'everything', 'no'],
    ]);
});

// Each row is read against the command `ls`, which is why the rule `Bash(rm)` leaves only the
// plain yes.
test.each<[string, Omit<ToolPermission, 'id'>, string[]]>([
    ['Bash', { status: 'approved', mode: 'plan', allowedTools: ['Bash(rm)'] }, ['yes']],
    ['Bash', { status: 'approved', allowedTools: ['Bash'] }, ['forTool']],
    ['Bash', { status: 'approved', mode: 'acceptEdits' }, ['allEdits']],
    ['Bash', { status: 'canceled' }, []],
    ['Bash', { status: 'pending', mode: 'acceptEdits' }, []],
    ['CodexBash', { status: 'approved' }, ['yes']],
    ['CodexBash', { status: 'denied', decision: 'denied' }, []],
    ['CodexBash', { status: 'approved', decision: 'abort' }, []],
])('for %s, the decision %j stands for %j', (toolName, permission, given) => {
    expect(getGivenAnswers({ toolName, toolInput: { command: 'ls' } }, { id: 'a', ...permission })).toEqual(given);
});

test('labels are sent in the order in which they were chosen, under the text of their question', () => {
    const options = ['A', 'B', 'C', ''].map((label) => ({ label }));
    const questions = readAskedQuestions({
        questions: [
            { question: 'One?', options },
            { question: '__proto__', options, multiSelect: true },
        ],
    });
    // Plays taps on one question, each working on the choices that the tap before it returned.
    const tapped = (question: number, positions: number[], start: FormChoices) =>
        positions.reduce((choices, position) => choose(choices, questions[question]!, position), start);

    // In a single choice the later tap wins, and tapping B a second time keeps it.
    const half = tapped(0, [0, 1, 1], new Map());
    // With `multiSelect` a second tap takes the option back, so the second question is unanswered
    // again.
    expect(isFormComplete(questions, tapped(1, [0, 0], half))).toBe(false);
    expect(isFormComplete([questions[0]!, { ...questions[1]!, required: false }], half)).toBe(true);
    expect([...answersOf(questions, half).keys()]).toEqual(['question-0']);

    // Taking A back and choosing it again moves it to the end: A, then A C, then C, then C B, then
    // C B A. Position 3, the empty label, leaves no trace.
    const answers = answersOf(questions, tapped(1, [0, 2, 3, 0, 1, 0], half));
    // Compared as JSON because that shows the order and an own `__proto__` key, which a plain
    // assignment of a text would lose.
    expect(JSON.stringify(answersByQuestionText(questions, answers))).toBe('{"One?":"B","__proto__":"C, B, A"}');
});

// The number 3 is dropped from a list. An empty answer, or a key such as `constructor` that no
// question asks for, leaves nothing to tell.
test.each([
    [{ answers: { 'One?': 'Blue', 'Two?': ['Small', 'Large', 3] } }, { a: ['Blue'], b: ['Small', 'Large'] }],
    [{ answers: { 'Two?': '', constructor: 'Odd' } }, undefined],
    ['User has answered your questions', undefined],
])('the result %j tells the answers %j', (result, answers) => {
    // The ids differ from the question texts, so the test proves that answers are looked up by
    // text and returned by id.
    const questions = ['One?', 'Two?'].map((question, at) => ({ id: 'ab'[at]!, header: '', question, options: [] }));
    const read = readGivenAnswers(questions, result);
    expect(read && Object.fromEntries(read)).toEqual(answers);
});
