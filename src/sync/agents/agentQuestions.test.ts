/*
 * Tests the path of an agent's questions from the agent state, through the selectors, to the
 * answers built from the user's drafts. Small factories supply valid questions and forms, so each
 * test spells out just the fields that matter to it. The cases centre on what gets dropped:
 * questions nobody can answer, communications already completed, and drafts that hold nothing but
 * blanks.
 */
import { describe, expect, it } from 'vitest';
import type { AgentQuestion } from '@/wire/agentState';
import {
    buildAnswers,
    canRenderAgentFormInline,
    canSubmit,
    describeAnswer,
    selectAgentFormCommunication,
    selectPendingCommunications,
    toggleOption,
} from './agentQuestions';

const question = (id: string, fields: Partial<AgentQuestion> = {}): AgentQuestion => ({
    id,
    header: 'H',
    question: 'Q?',
    options: [{ label: 'A' }, { label: 'B' }],
    ...fields,
});
const custom = question('custom', { options: [] });
/**
 * Both parts are needed to make it unanswerable: `custom` has no options either, but leaves
 * `allowCustom` unset, which counts as allowed.
 */
const unanswerable = question('dead', { options: [], allowCustom: false });
const form = (...questions: AgentQuestion[]) => ({ kind: 'form', form: { questions } });

describe('open communications', () => {
    it('are those that can be answered or at least named, oldest first', () => {
        const agentState = {
            communications: {
                late: { ...form(question('q'), unanswerable), createdAt: 5, toolUseId: 'call' },
                dead: form(unanswerable),
                done: form(question('q')),
                sketch: { kind: 'drawing' },
            },
            completedCommunications: { done: { ...form(question('q')), status: 'answered' as const } },
        };
        // `sketch` has no creation time, so it counts as 0 and sorts before `late` with 5. `dead`
        // has a form but loses its single question, and `done` is also listed as completed, so
        // both vanish. The strict comparison also checks that `sketch` has no `toolUseId` key at
        // all.
        expect(selectPendingCommunications(agentState)).toStrictEqual([
            { id: 'sketch', createdAt: 0, kind: 'unsupported', rawKind: 'drawing', title: null },
            { id: 'late', createdAt: 5, toolUseId: 'call', kind: 'form', questions: [question('q')] },
        ]);
        expect(selectPendingCommunications(null)).toEqual([]);
    });

    it('show inline only where choosing is enough', () => {
        const inline = (...questions: AgentQuestion[]) =>
            selectPendingCommunications({ communications: { c: form(...questions) } }).map(canRenderAgentFormInline);
        expect(inline(question('q'))).toEqual([true]);
        // One question without options is enough to keep the whole form from showing inline.
        expect(inline(question('q'), custom)).toEqual([false]);
    });
});

it('finds the form of a tool call, the completed one first', () => {
    const answers = { q: { options: ['A'] } };
    // `a` is listed as open and as completed, as the agent state may do. No entry has a
    // `toolUseId`, so each is found by its own id.
    const agentState = {
        communications: { a: form(question('q')), call: form(question('q')), dead: form(unanswerable) },
        completedCommunications: { a: { ...form(question('q')), status: 'answered' as const, answers } },
    };
    expect(selectAgentFormCommunication(agentState, 'a')).toMatchObject({ status: 'answered', answers });
    expect(selectAgentFormCommunication(agentState, 'call')).toStrictEqual({
        id: 'call',
        createdAt: 0,
        kind: 'form',
        questions: [question('q')],
        status: 'pending',
    });
    for (const id of ['dead', 'other', '']) expect(selectAgentFormCommunication(agentState, id)).toBeNull();
});

describe('answers', () => {
    const draft = { options: ['A', 'B'], custom: ' why not ' };

    it('hold one option unless several may be chosen, and nothing that is blank', () => {
        const questions = [
            question('one'),
            question('many', { multiSelect: true }),
            question('blank'),
            question('none'),
            question('constructor'),
        ];
        // `none` and `constructor` have no draft. The second is also the name of a property that
        // plain objects inherit, which must not be taken for a draft.
        const drafts = { one: draft, many: draft, blank: { options: [], custom: '  ' } };
        expect(buildAnswers(questions, drafts)).toStrictEqual({
            one: { options: ['A'], custom: 'why not' },
            many: { options: ['A', 'B'], custom: 'why not' },
        });
    });

    it('may be sent when every required question has one', () => {
        const optional = question('optional', { required: false });
        expect(canSubmit([question('q'), optional], { q: draft })).toBe(true);
        // Spaces alone do not fill a required question.
        expect(canSubmit([question('q'), optional], { q: { options: [], custom: '  ' } })).toBe(false);
        expect(canSubmit([question('constructor')], {})).toBe(false);
    });

    it.each([
        [['A'], 'A', false, []],
        [['A'], 'B', false, ['B']],
        [['A', 'B', 'A'], 'A', true, ['B']],
        [['A'], 'B', true, ['A', 'B']],
    ])('%j after a tap on %s (several: %s)', (options, label, several, expected) => {
        // The typed text survives each tap. With several allowed, a tap on a chosen label removes
        // all its copies, so A, B, A becomes B.
        expect(toggleOption({ options, custom: 'x' }, label, several)).toEqual({ options: expected, custom: 'x' });
    });

    it('read as a list', () => {
        expect(describeAnswer({ options: ['A', 'B'], custom: 'C' })).toBe('A, B, C');
        expect(describeAnswer({ options: [] })).toBe('—');
        expect(describeAnswer(undefined)).toBe('—');
    });
});
