import { type AgentFormCommunication, canRenderAgentFormInline } from '@/sync/agents/agentQuestions';
import { sessionAllow, sessionAnswerQuestion } from '@/sync/ops/sessionCalls';
import { useSessionAgentFormCommunication } from '@/sync/storage/hooks/sessionHooks';
import type { ToolViewProps } from '../card/toolViewProps';
import { answersByQuestionText, type FormAnswers, readAskedQuestions } from './formQuestions';
import { InlineQuestionForm } from './InlineQuestionForm';

const NO_ANSWERS: FormAnswers = new Map();

/** The questions are the input of a call that waits for permission; the answers go back with the approval. */
export function AskUserQuestionView({ tool, sessionId }: ToolViewProps) {
    const questions = readAskedQuestions(tool.input);
    if (questions.length === 0) return null;
    const submit = async (given: FormAnswers) => {
        if (!sessionId || !tool.permission?.id) throw new Error('The question waits for no answer yet');
        const answers = answersByQuestionText(questions, given);
        await sessionAllow(sessionId, tool.permission.id, undefined, undefined, 'approved', { answers });
    };
    return (
        <InlineQuestionForm
            // What was chosen or sent for a call that failed is not its answer.
            key={String(tool.state === 'error')}
            questions={questions}
            canInteract={tool.state === 'running'}
            submittedAnswers={tool.state === 'completed' ? NO_ANSWERS : undefined}
            onSubmit={submit}
        />
    );
}

function recordedAnswers({ status, answers = {} }: AgentFormCommunication): FormAnswers | undefined {
    if (status !== 'answered') return status === 'pending' ? undefined : NO_ANSWERS;
    return new Map(
        Object.entries(answers).map(([id, { options, custom }]) => [id, custom ? [...options, custom] : options]),
    );
}

/** The questions are a form in the agent state. One that needs more than choosing has the banner above the composer. */
export function RequestUserInputView({ tool, sessionId = '' }: ToolViewProps) {
    const form = useSessionAgentFormCommunication(sessionId, tool.callId);
    if (!form || !canRenderAgentFormInline(form)) return null;
    const submit = (given: FormAnswers) => {
        const answers = Object.fromEntries([...given].map(([id, options]) => [id, { options }]));
        return sessionAnswerQuestion(sessionId, form.id, answers, form.kind);
    };
    return (
        <InlineQuestionForm
            questions={form.questions}
            canInteract={tool.state === 'running' && form.status === 'pending'}
            submittedAnswers={recordedAnswers(form)}
            onSubmit={submit}
        />
    );
}
