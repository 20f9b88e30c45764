import { Listeners } from '@/utils/listeners';
import type { AnswerDrafts } from '../agents/agentQuestions';
import { loadAnswerDrafts, saveAnswerDrafts } from './persistence';

/**
 * How many forms are kept. A form that was answered on another device is never forgotten here, so the oldest ones are
 * dropped.
 */
const KEPT_FORMS = 20;

const UNFILLED: AnswerDrafts = {};

let drafts: Record<string, AnswerDrafts> | null = null;
const listeners = new Listeners();
const keyOf = (sessionId: string, requestId: string) => `${sessionId} ${requestId}`;

function read(): Record<string, AnswerDrafts> {
    drafts ??= loadAnswerDrafts();
    return drafts;
}

function change(sessionId: string, requestId: string, answers: AnswerDrafts | null): void {
    const { [keyOf(sessionId, requestId)]: _, ...others } = read();
    const latest = Object.entries(others).slice(1 - KEPT_FORMS);
    drafts = Object.fromEntries(answers ? [...latest, [keyOf(sessionId, requestId), answers]] : latest);
    saveAnswerDrafts(drafts);
    listeners.tell();
}

/**
 * What the user has chosen and typed in an agent's forms and not sent yet. It is stored, because the phone may end the
 * app at any time.
 */
export const answerDrafts = {
    subscribe: listeners.subscribe,
    of: (sessionId: string, requestId: string) => read()[keyOf(sessionId, requestId)] ?? UNFILLED,
    keep: change,
    forget: (sessionId: string, requestId: string) => change(sessionId, requestId, null),
};
