import { type AgentFormCommunication, canRenderAgentFormInline } from '@/sync/agents/agentQuestions';
import { sessionAllow, sessionAnswerQuestion } from '@/sync/ops/sessionCalls';
import { useSessionAgentFormCommunication } from '@/sync/storage/hooks/sessionHooks';
import type { ToolCall } from '@/sync/transcript/messageTypes';
import { InputWhileAsking } from '../card/ToolSectionView';
import type { ToolViewProps } from '../card/toolViewProps';
import {
    answersByQuestionText,
    type FormAnswers,
    isAnswerable,
    readAskedQuestions,
    readGivenAnswers,
} from './formQuestions';
import { InlineQuestionForm } from './InlineQuestionForm';

const NO_ANSWERS: FormAnswers = new Map();

function stateOf({ state, permission }: ToolCall): 'open' | 'decided' | 'refused' {
    // A call that has failed, or that runs without a permission request, takes no answer.
    if (state === 'error' || (state === 'running' && !permission)) return 'refused';
    return state === 'completed' || permission?.status !== 'pending' ? 'decided' : 'open';
}

/** The questions are the input of a call that waits for permission; the answers go back with the approval. */
export function AskUserQuestionView({ tool, sessionId = '' }: ToolViewProps) {
    const questions = readAskedQuestions(tool.input);
    if (!isAnswerable(questions)) return <InputWhileAsking tool={tool} />;
    const requestId = tool.permission?.id;
    const send = async (given: FormAnswers) => {
        if (!sessionId || !requestId) throw new Error('The question waits for no answer yet');
        const answers = answersByQuestionText(questions, given);
        await sessionAllow(sessionId, requestId, undefined, undefined, 'approved', { answers });
    };
    return (
        <InlineQuestionForm
            sessionId={sessionId}
            callId={tool.callId}
            requestId={requestId ?? tool.callId}
            questions={questions}
            state={stateOf(tool)}
            answers={tool.state === 'completed' ? readGivenAnswers(questions, tool.result) : undefined}
            send={send}
        />
    );
}

function recordedAnswers({ status, answers = {} }: AgentFormCommunication): FormAnswers | undefined {
    if (status !== 'answered') return status === 'pending' ? undefined : NO_ANSWERS;
    return new Map(
        Object.entries(answers).map(([id, { options, custom }]) => [id, custom ? [...options, custom] : options]),
    );
}

/**
 * The questions come from a form in the agent state. The form need not say the same as the call's input, so the input
 * is shown too while the call waits for permission.
 */
export function RequestUserInputView(props: ToolViewProps) {
    return (
        <>
            <InputWhileAsking tool={props.tool} />
            <RequestedForm {...props} />
        </>
    );
}

/** A form that needs more than choosing is filled in above the composer. Here it only shows what was answered. */
function RequestedForm({ tool, sessionId = '' }: ToolViewProps) {
    const form = useSessionAgentFormCommunication(sessionId, tool.callId);
    if (!form || (form.status === 'pending' && !canRenderAgentFormInline(form))) return null;
    const send = (given: FormAnswers) => {
        const answers = Object.fromEntries([...given].map(([id, options]) => [id, { options }]));
        return sessionAnswerQuestion(sessionId, form.id, answers, form.kind);
    };
    return (
        <InlineQuestionForm
            sessionId={sessionId}
            callId={tool.callId}
            requestId={form.id}
            questions={form.questions}
            state={tool.state === 'running' ? 'open' : 'refused'}
            answers={recordedAnswers(form)}
            send={send}
        />
    );
}
