import { retirePermissionMode } from '../../agents/agentDefaults';
import { sentAnswers } from '../../ops/sentAnswers';
import type { Session } from '../../records';
import { latestWishToLeave, messagePlanMode, type PlanMode } from '../../sessions/messagePlanMode';
import type { NormalizedMessage } from '../../transcript/messageTypes';

/** How something came to be known: by the news of the agent state itself, with what else was pushed, or in any other way. */
export type PlanModeSource = 'state' | 'push' | 'page';

/** What this device knows of an agent's plan mode, what the session's mode has followed, and since when somebody looks. */
export class PlanModeWatch {
    private plan: PlanMode = { step: 'unknown' };
    /** Whether this device has heard of that step as it happened. */
    private isLive = false;
    private isFollowed = false;
    /** The agent state that was looked at last. */
    private stateVersion?: number;
    /**
     * The agent's latest wish to leave that its state tells of, answered or not, with what the session's record said and how
     * often a mode had been chosen here when that was heard. The transcript may tell of the same wish later.
     */
    private wish?: { callId?: string; recorded: string | null; choices?: number };
    /** While a visit has yet to fetch what was missed: how often a mode had been chosen here when it began. */
    private opening?: { choices?: number };
    /** The first message that this connection has pushed while somebody looked: nothing was missed since. */
    private liveFrom?: number;

    /** Of the newest message that bore one. */
    get sentMode(): string | undefined {
        return this.plan.sentMode;
    }

    /** Somebody looks at the session: what they choose from now on is newer than all that was missed. */
    beginVisit(session: Session | undefined): void {
        this.opening = { choices: session?.modeChoices };
    }

    /** What was missed is here. Whatever a list or a page still brings has happened while somebody looked. */
    endOpening(): void {
        this.opening = undefined;
    }

    hearWhileSeen(seq: number): void {
        this.liveFrom ??= seq;
    }

    loseLine(): void {
        this.liveFrom = undefined;
    }

    /** Keeps in mind what further messages and the requests of this moment tell. */
    note(session: Session | undefined, messages: readonly NormalizedMessage[], source: PlanModeSource): void {
        const { plan: before, stateVersion = Number.NaN } = this;
        // What this device shows of its own has no number, and no place among the agent's records yet.
        const numbered = messages.filter(({ seq }) => seq !== undefined);
        const plan = messagePlanMode(numbered, session?.agentState ?? {}, before);
        this.plan = plan;
        if (session && session.agentStateVersion !== stateVersion) this.noteWish(session);
        this.stateVersion = session?.agentStateVersion;
        if (plan.step === before.step && plan.callId === before.callId) return;
        this.isFollowed = false;
        if (plan.step !== 'left') {
            this.isLive = source !== 'page' || (plan.seq ?? 0) >= (this.liveFrom ?? Number.POSITIVE_INFINITY);
        } else if (plan.seq !== undefined) {
            this.isLive = source === 'push';
        } else {
            // A decision stays in the agent state. After a gap nobody knows how old it is, and what was chosen since.
            this.isLive = source === 'state' && this.stateVersion === stateVersion + 1;
        }
    }

    private noteWish({ agentState, metadata, modeChoices }: Session): void {
        const callId = agentState ? latestWishToLeave(agentState) : undefined;
        if (callId === this.wish?.callId) return;
        // The record comes together with the state, so that a mode which it has later was chosen later.
        this.wish = { callId, recorded: metadata?.permissionMode ?? null, choices: modeChoices };
    }

    /**
     * The mode that the session takes, where it takes one. Each step counts once: what somebody chooses afterwards stays.
     * What was missed waits for a visit. Nobody knows whether the session's mode is newer than that, and in doubt it has
     * fewer rights.
     */
    follow(session: Session, isSeen: boolean, hasWholeTranscript: boolean): string | undefined {
        const { isLive, wish, opening } = this;
        const { step, callId, requestId = '', nextMode, sentMode } = this.plan;
        if (this.isFollowed || !(isLive || isSeen)) return undefined;
        this.isFollowed = true;
        const recorded = retirePermissionMode(session.metadata?.permissionMode) ?? null;
        const isSameAsWished =
            wish?.choices === session.modeChoices && recorded === (retirePermissionMode(wish?.recorded) ?? null);
        if (step === 'asking' && wish?.callId === callId && !isSameAsWished) return undefined;
        if (!isLive && opening && opening.choices !== session.modeChoices) return undefined;

        const isNewer = recorded !== null && (sentMode === undefined ? hasWholeTranscript : recorded !== sentMode);
        if (step === 'asking' || (step === 'entered' && (isLive || !isNewer))) return 'plan';
        if (step !== 'left' || !isLive) return undefined;
        // Whoever has answered here knows what was chosen since the press.
        sentAnswers.hearLive(session.id, requestId);
        const isPlanning = session.permissionMode === 'plan' && !sentAnswers.of(session.id, requestId);
        return isPlanning ? nextMode : undefined;
    }
}
