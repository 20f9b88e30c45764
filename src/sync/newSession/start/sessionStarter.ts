import { AsyncLock } from '@/utils/async/lock';
import { errorMessage } from '@/utils/errors/errorMessage';
import type { JorviAgentTarget } from '../../ops/spawnSession';
import { noteStart } from '../../ops/startFolders';
import { listMachines } from '../../storage/slices/machinesSlice';
import { storage } from '../../storage/storage';
import type { NewSessionDraft } from '../newSessionDraft';
import { NEW_WORKTREE } from './jorviAgentSpawn';
import { StartedDraft } from './startedDraft';
import { planStart, type ShownChoices } from './startPlan';
import type { StartPhase } from './startProgress';
import { SessionStart, type StartView } from './startSession';

/** What to start. Fields of the form that are given here replace the form's own, for this start only. */
export interface StartRequest extends Partial<NewSessionDraft> {
    jorviAgentTarget?: JorviAgentTarget | null;
    openSession: (sessionId: string) => void;
    enterSessionEarly?: boolean;
    /** Only the form gives this: exactly what it shows is started. */
    shown?: ShownChoices;
}

export interface StarterView extends Omit<StartView, 'showPhase'> {
    /** Null when no start is under way. */
    showPhase(phase: StartPhase | null): void;
}

/** One start runs at a time, in the order of the presses. Only those of chats run beside it. */
const turns = new AsyncLock();

/** The starts that run or wait for their turn, each with its end. */
const underWay = new Map<SessionStart, Promise<unknown>>();

/** Called when somebody ends a session on this phone. If it was made for a start that still runs, that start ends. */
export function callOffStartOf(sessionId: string): void {
    for (const start of underWay.keys()) start.heedEnd(sessionId);
}

/** Starts sessions for one screen, one at a time. What it has started goes on when the screen is left. */
export class SessionStarter {
    private current: SessionStart | null = null;

    constructor(
        private readonly view: StarterView,
        private readonly kind: 'task' | 'chat' = 'task',
    ) {}

    /** Resolves to whether a session was opened. If not, the user has been told why. */
    readonly start = async (request: StartRequest): Promise<boolean> => {
        if (this.current) return false;
        let start: SessionStart;
        try {
            start = this.findOrBegin(request);
        } catch (error) {
            this.view.alert(errorMessage(error, 'Failed to start session'));
            return false;
        }
        this.current = start;
        await underWay.get(start);
        if (this.current === start) this.end();
        return start.hasOpened;
    };

    /** Does nothing once the first message is queued. */
    readonly cancel = (): void => {
        this.current?.cancel();
        if (this.current) this.end();
    };

    private end(): void {
        this.current = null;
        this.view.showPhase(null);
    }

    /**
     * Somebody who sends the same words again, before they have reached an agent, means the same task. With the same
     * choices it goes on. It begins anew with others, or if they may have called it off since. Agents that get no words
     * are told apart by their choices alone. Throws an error with a text for the user if the start is not possible.
     */
    private findOrBegin(request: StartRequest): SessionStart {
        const { view } = this;
        const isChat = this.kind === 'chat';
        const start = prepare(request, view, isChat);
        const { plan, startedDraft, openSession } = start.order;
        view.showPhase(plan.worktree === NEW_WORKTREE ? 'worktree' : 'spawning');
        const { signature, firstMessage } = plan;
        const same = [...underWay.keys()].find(
            ({ order, hasOpened }) =>
                !isChat &&
                !order.isChat &&
                !hasOpened &&
                order.plan.firstMessage.text === firstMessage.text &&
                (firstMessage.text !== '' || order.plan.signature === signature),
        );
        if (same?.order.plan.signature === signature && !same.mayBeCalledOff) {
            same.follow(view, openSession);
            same.order.startedDraft.hold();
            return same;
        }
        same?.cancel();
        startedDraft.hold();
        const course = start.untilCanceled(isChat ? start.run() : turns.inLock(() => start.run()));
        noteStart([plan.directory, plan.worktree], course);
        underWay.set(
            start,
            course.then(() => {
                underWay.delete(start);
                if (!start.hasOpened) startedDraft.giveBack(start.isCalledOff ? 'called off' : 'refused');
            }),
        );
        return start;
    }
}

function prepare(request: StartRequest, view: StartView, isChat: boolean): SessionStart {
    const { jorviAgentTarget, openSession, enterSessionEarly = false, shown, ...given } = request;
    const { isDataReady, machines, sessionsData, settings } = storage.getState();
    const startedDraft = new StartedDraft(given);
    const plan = planStart({
        draft: startedDraft.draft,
        shown,
        jorviAgentTarget,
        machines: isDataReady ? listMachines(machines) : [],
        sessions: (sessionsData ?? []).filter((entry) => typeof entry !== 'string'),
        agentDefaults: settings.agentDefaultOverrides,
    });
    return new SessionStart({ plan, startedDraft, openSession, entersEarly: enterSessionEarly, isChat }, view);
}
