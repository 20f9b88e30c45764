import { ownEntry } from '@/utils/values/ownEntry';
import type {
    AgentCommunication,
    AgentQuestion,
    AgentQuestionAnswer,
    AgentState,
    CompletedAgentCommunication,
} from '@/wire/agentState';

/**
 * Questions that an agent puts to the user, from the agent state to the answers that go back. A question that offers
 * neither options nor a field for an own answer cannot be answered, so it is left out everywhere.
 */

interface CommunicationItem {
    id: string;
    createdAt: number;
    /** The tool call that asks. */
    toolUseId?: string;
}

export interface PendingForm extends CommunicationItem {
    kind: 'form';
    /** At least one question. */
    questions: AgentQuestion[];
}

/** A communication of a kind, or with a form, that this app cannot show. */
interface UnsupportedCommunication extends CommunicationItem {
    kind: 'unsupported';
    rawKind: string;
    title: string | null;
}

export type PendingCommunication = PendingForm | UnsupportedCommunication;

export interface AgentFormCommunication extends PendingForm {
    status: 'pending' | NonNullable<CompletedAgentCommunication['status']>;
    answers?: Record<string, AgentQuestionAnswer>;
}

function readItem(id: string, { createdAt, toolUseId }: AgentCommunication): CommunicationItem {
    return { id, createdAt: createdAt ?? 0, ...(toolUseId && { toolUseId }) };
}

function readForm(id: string, communication: AgentCommunication): PendingForm | null {
    const questions = (communication.form?.questions ?? []).filter(
        (question) => question.options.length > 0 || question.allowCustom !== false,
    );
    return questions.length > 0 ? { ...readItem(id, communication), kind: 'form', questions } : null;
}

/** The communications that are not completed. The agent state may still list a completed one among the open ones. */
function openCommunications(agentState: AgentState): [string, AgentCommunication][] {
    const completed = agentState.completedCommunications ?? {};
    return Object.entries(agentState.communications ?? {}).filter(([id]) => !Object.hasOwn(completed, id));
}

/** The communications that wait for the user, oldest first. */
export function selectPendingCommunications(agentState: AgentState | null | undefined): PendingCommunication[] {
    if (!agentState?.communications) return [];
    return openCommunications(agentState)
        .map(([id, communication]): PendingCommunication | null =>
            communication.kind === 'form' && communication.form?.questions.length
                ? readForm(id, communication)
                : {
                      ...readItem(id, communication),
                      kind: 'unsupported',
                      rawKind: communication.kind ?? '',
                      title: communication.title ?? null,
                  },
        )
        .filter((item) => item !== null)
        .sort((first, second) => first.createdAt - second.createdAt);
}

/** The form that a tool call of the transcript asked with, open or completed. */
export function selectAgentFormCommunication(
    agentState: AgentState | null | undefined,
    toolUseId: string,
): AgentFormCommunication | null {
    if (!agentState || !toolUseId) return null;
    const asks = ([id, communication]: [string, AgentCommunication]) =>
        communication.kind === 'form' && (communication.toolUseId || id) === toolUseId;

    const completed = Object.entries(agentState.completedCommunications ?? {}).find(asks);
    if (completed) {
        const [id, communication] = completed;
        const form = readForm(id, communication);
        const { status, answers } = communication;
        return form && status ? { ...form, status, ...(answers && { answers }) } : null;
    }
    const open = openCommunications(agentState).find(asks);
    const form = open && readForm(...open);
    return form ? { ...form, status: 'pending' } : null;
}

/** Whether every question offers options. Only such a form fits below its tool call. */
export function canRenderAgentFormInline(pending: PendingCommunication): boolean {
    return (
        pending.kind === 'form' &&
        pending.questions.length > 0 &&
        pending.questions.every((question) => question.options.length > 0)
    );
}

/** The ids of the tool calls below which a form waits. */
export const selectInlineForms = (agentState: AgentState | null | undefined): ReadonlySet<string> =>
    new Set(
        selectPendingCommunications(agentState)
            .filter(canRenderAgentFormInline)
            .map(({ id, toolUseId = id }) => toolUseId),
    );

/** Whatever cannot be shown inline is announced by the question banner, and answered on a screen of its own. */
export function shouldUseAgentQuestionFallback(pending: PendingCommunication): boolean {
    return !canRenderAgentFormInline(pending);
}

// --- Answering

/** What the user has chosen and typed so far for one question. */
export interface AnswerDraft {
    options: string[];
    custom: string;
}
export type AnswerDrafts = Readonly<Record<string, AnswerDraft | undefined>>;

export const EMPTY_DRAFT: Readonly<AnswerDraft> = { options: [], custom: '' };

const isFilled = (draft: AnswerDraft | undefined): boolean =>
    draft !== undefined && (draft.options.length > 0 || draft.custom.trim() !== '');

/** Whether anything was chosen or typed. */
export const hasAnswer = (drafts: AnswerDrafts): boolean => Object.values(drafts).some(isFilled);

export const isQuestionAnswered = (question: AgentQuestion, draft: AnswerDraft | undefined): boolean =>
    question.required === false || isFilled(draft);

export function canSubmit(questions: readonly AgentQuestion[], drafts: AnswerDrafts): boolean {
    return questions.every((question) => isQuestionAnswered(question, ownEntry(drafts, question.id)));
}

export function toggleOption(draft: AnswerDraft, label: string, multiSelect: boolean): AnswerDraft {
    const chosen = draft.options.includes(label);
    if (!multiSelect) return { ...draft, options: chosen ? [] : [label] };
    return {
        ...draft,
        options: chosen ? draft.options.filter((option) => option !== label) : [...draft.options, label],
    };
}

/** The answers as they are sent; a question that was left alone is not among them. */
export function buildAnswers(
    questions: readonly AgentQuestion[],
    drafts: AnswerDrafts,
): Record<string, AgentQuestionAnswer> {
    const answers: Record<string, AgentQuestionAnswer> = {};
    for (const { id, multiSelect } of questions) {
        const draft = ownEntry(drafts, id);
        if (!draft) continue;
        const options = multiSelect === true ? draft.options : draft.options.slice(0, 1);
        const custom = draft.custom.trim();
        if (options.length > 0 || custom) answers[id] = { options, ...(custom && { custom }) };
    }
    return answers;
}

export function describeAnswer(answer: AgentQuestionAnswer | undefined): string {
    const parts = answer ? [...answer.options, ...(answer.custom ? [answer.custom] : [])] : [];
    return parts.join(', ') || '—';
}
