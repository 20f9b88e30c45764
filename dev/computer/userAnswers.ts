import type { AgentForm, AgentQuestionAnswer, AgentState } from '@/wire/agentState';
import type { SessionRecord } from './sessionRecord';

export interface PermissionAnswer {
    approved: boolean;
    mode?: string;
    allowTools?: string[];
    decision?: 'approved' | 'approved_for_session' | 'denied' | 'abort';
    updatedInput?: { answers?: Record<string, string> };
}

export type FormAnswer =
    { status: 'answered'; answers: Record<string, AgentQuestionAnswer> } | { status: 'cancelled'; answers?: undefined };

/**
 * Requests and questions of an agent to its user. They are stored in the agent state, and each answer goes to the turn
 * that awaits it.
 */
export class UserAnswers {
    private readonly pending = new Map<string, (answer: unknown) => void>();

    constructor(
        private readonly record: SessionRecord,
        /** Called whenever the agent begins to wait for the user. */
        private readonly onWaiting: (kind: 'permission' | 'question') => void,
    ) {}

    askPermission(
        id: string,
        /**
         * `toolUseId` is the id of the call, if `id` differs from it: a call that asks again needs a new id for that
         * request.
         */
        request: { tool: string; arguments: unknown; toolUseId?: string },
        signal: AbortSignal,
    ): Promise<PermissionAnswer> {
        return this.ask<PermissionAnswer>('permission', id, signal, (state) => {
            state.requests = { ...state.requests, [id]: { toolUseId: id, ...request, createdAt: this.record.now() } };
        });
    }

    askForm(id: string, question: { kind: string; form?: AgentForm }, signal: AbortSignal): Promise<FormAnswer> {
        return this.ask<FormAnswer>('question', id, signal, (state) => {
            const communication = { ...question, createdAt: this.record.now(), toolUseId: id };
            state.communications = { ...state.communications, [id]: communication };
        });
    }

    /** An answer to a request that is no longer open changes nothing. Another phone may have been quicker. */
    async answerPermission(id: string, answer: PermissionAnswer): Promise<void> {
        const { approved, mode, allowTools, decision } = answer;
        let wasOpen = false;
        await this.record.updateState((state) => {
            wasOpen = completeRequest(state, id, {
                completedAt: this.record.now(),
                status: approved ? 'approved' : 'denied',
                ...(mode && { mode }),
                ...(allowTools && { allowedTools: allowTools }),
                ...(decision && { decision }),
            });
        });
        if (wasOpen) this.pending.get(id)?.(answer);
    }

    async answerForm(id: string, answer: FormAnswer): Promise<void> {
        let wasOpen = false;
        await this.record.updateState((state) => {
            wasOpen = completeCommunication(state, id, { ...answer, completedAt: this.record.now() });
        });
        if (wasOpen) this.pending.get(id)?.(answer);
    }

    /** Cancels all open requests and questions at the end of a turn, because nobody awaits their answers any more. */
    async cancelAll(): Promise<void> {
        const { requests, communications } = this.record.state;
        if (Object.keys({ ...requests, ...communications }).length === 0) return;
        const completedAt = this.record.now();
        await this.record.updateState((state) => {
            for (const id of Object.keys(state.requests ?? {}))
                completeRequest(state, id, { completedAt, status: 'canceled' });
            for (const id of Object.keys(state.communications ?? {})) {
                completeCommunication(state, id, { completedAt, status: 'cancelled' });
            }
        });
    }

    private async ask<Answer>(
        kind: 'permission' | 'question',
        id: string,
        signal: AbortSignal,
        change: (state: AgentState) => void,
    ): Promise<Answer> {
        signal.throwIfAborted();
        const answered = new Promise<Answer>((resolve, reject) => {
            this.pending.set(id, (answer) => resolve(answer as Answer));
            signal.addEventListener('abort', () => reject(signal.reason), { once: true });
        });
        // The answer is awaited only after the state is written. If the turn is stopped before that, Node would report
        // an unhandled rejection.
        answered.catch(() => undefined);
        await this.record.updateState(change);
        this.onWaiting(kind);
        return answered.finally(() => this.pending.delete(id));
    }
}

type At = { completedAt: number };
type Completed = NonNullable<AgentState['completedRequests']>[string];

function completeRequest(state: AgentState, id: string, outcome: Omit<Completed, 'tool'> & At): boolean {
    const { [id]: request, ...others } = state.requests ?? {};
    if (!request) return false;
    state.requests = others;
    state.completedRequests = { ...state.completedRequests, [id]: { ...request, ...outcome } };
    return true;
}

function completeCommunication(state: AgentState, id: string, outcome: FormAnswer & At): boolean {
    const { [id]: communication, ...others } = state.communications ?? {};
    if (!communication) return false;
    state.communications = others;
    state.completedCommunications = {
        ...state.completedCommunications,
        [id]: { ...communication, ...outcome },
    };
    return true;
}
