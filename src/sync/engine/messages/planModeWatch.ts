import { retirePermissionMode } from '../../agents/agentDefaults';
import { sentAnswers } from '../../ops/sentAnswers';
import type { Session } from '../../records';
import { latestWishToLeave, messagePlanMode, type PlanMode } from '../../sessions/messagePlanMode';
import type { NormalizedMessage } from '../../transcript/messageTypes';

/**
 * How the app learned of something: `state` is a pushed agent state that was not known yet, `push` anything else that
 * was pushed, `page` a fetched page or list.
 */
export type PlanModeSource = 'state' | 'push' | 'page';

/** Knows the latest step of an agent's plan mode, and decides whether the session's mode follows it. */
export class PlanModeWatch {
    private plan: PlanMode = { step: 'unknown' };
    /** Whether this device has heard of the step in `plan` as it happened. */
    private isLive = false;
    private isFollowed = false;
    /** The version of the agent state that was looked at last. */
    private stateVersion?: number;
    /**
     * The agent's latest request to leave plan mode in its agent state, answered or not. When it came, `known` were the
     * session's modes in its record and on this device, and `choices` the number of modes chosen here. The transcript may
     * bring the same request later.
     */
    private wish?: { callId?: string; known: unknown[]; choices?: number; isOverruled?: boolean };
    /** The version of the agent state in which `wish` was looked for last. */
    private wishVersion?: number;
    /**
     * Set while an opened session still fetches what it has missed: how many modes had been chosen here when it was
     * opened.
     */
    private opening?: { choices?: number };
    /**
     * The number of the first message that this connection has pushed while the user was looking. Nothing was missed
     * since.
     */
    private liveFrom?: number;

    /** The mode of the newest message that was sent with one. */
    get sentMode(): string | undefined {
        return this.plan.sentMode;
    }

    /**
     * Call it when the user opens the session: a mode that they choose from now on is newer than everything that was
     * missed.
     */
    beginVisit(session: Session | undefined): void {
        this.opening = { choices: session?.modeChoices };
    }

    /**
     * Call it once the missed messages are here: what later lists and pages bring has happened while the user was
     * looking.
     */
    endOpening(): void {
        this.opening = undefined;
    }

    hearWhileSeen(seq: number): void {
        this.liveFrom ??= seq;
    }

    loseLine(): void {
        this.liveFrom = undefined;
    }

    /** Takes in what new messages and the present agent state say about plan mode. */
    note(session: Session | undefined, messages: readonly NormalizedMessage[], source: PlanModeSource): void {
        const { plan: before, stateVersion = Number.NaN } = this;
        // Messages of this device have no number yet, and so no place among the agent's records.
        const numbered = messages.filter(({ seq }) => seq !== undefined);
        const plan = messagePlanMode(numbered, session?.agentState ?? {}, before);
        this.plan = plan;
        if (session) this.noteRecord(session);
        this.stateVersion = session?.agentStateVersion;
        if (plan.step === before.step && plan.callId === before.callId) return;
        this.isFollowed = false;
        if (plan.step !== 'left') {
            this.isLive = source !== 'page' || (plan.seq ?? 0) >= (this.liveFrom ?? Number.POSITIVE_INFINITY);
        } else if (plan.seq !== undefined) {
            this.isLive = source === 'push';
        } else {
            // A decision stays in the agent state. If a version was missed, the decision may be old, and another mode
            // may have been chosen since.
            this.isLive = source === 'state' && this.stateVersion === stateVersion + 1;
        }
    }

    /** Call it whenever the session has changed. */
    noteRecord(session: Session): void {
        if (session.agentStateVersion !== this.wishVersion) this.noteWish(session);
        this.wishVersion = session.agentStateVersion;
        if (this.wish && !this.wish.known.includes(recordedMode(session))) this.wish.isOverruled = true;
    }

    private noteWish(session: Session): void {
        const { agentState, modeChoices, permissionMode } = session;
        const callId = agentState ? latestWishToLeave(agentState) : undefined;
        if (callId === this.wish?.callId) return;
        // The session's record comes together with its agent state. So if the record names another mode later, that
        // mode was chosen after the request. Whoever chose it may also go back to the first one.
        this.wish = { callId, known: [recordedMode(session), permissionMode], choices: modeChoices };
    }

    /**
     * Returns the mode that the session should change to, if any. Each step counts once, so a mode that the user
     * chooses afterwards stays. A step that was missed waits until the user opens the session. Whether the session's
     * mode was chosen before or after such a step is not always known; in doubt the session gets the mode with fewer
     * rights.
     */
    follow(session: Session, isSeen: boolean, hasWholeTranscript: boolean): string | undefined {
        const { isLive, wish, opening } = this;
        const { step, callId, requestId = '', nextMode, sentMode } = this.plan;
        if (this.isFollowed || !(isLive || isSeen)) return undefined;
        // The user's permission to leave plan mode is on its way. Setting plan mode now would look like a newer choice
        // of the user, and hold that answer back. If the answer fails, the next update sets the mode.
        const given = sentAnswers.of(session.id, requestId);
        if (step === 'asking' && given?.state === 'sending' && given.choice !== 'no') return undefined;
        this.isFollowed = true;
        const recorded = recordedMode(session);
        const isOverruled = wish?.isOverruled || wish?.choices !== session.modeChoices;
        if (step === 'asking' && wish?.callId === callId && isOverruled) return undefined;
        if (!isLive && opening && opening.choices !== session.modeChoices) return undefined;

        const isNewer = recorded !== null && (sentMode === undefined ? hasWholeTranscript : recorded !== sentMode);
        if (step === 'asking' || (step === 'entered' && (isLive || !isNewer))) return 'plan';
        if (step !== 'left' || !isLive) return undefined;
        // If the request was answered on this device, `ops/permissionAnswer` sets the mode: it knows what was chosen
        // since.
        sentAnswers.hearLive(session.id, requestId);
        const isPlanning = session.permissionMode === 'plan' && !given;
        return isPlanning ? nextMode : undefined;
    }
}

const recordedMode = ({ metadata }: Session) => retirePermissionMode(metadata?.permissionMode) ?? null;
