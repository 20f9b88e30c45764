import { random } from '@/platform/cryptography/random';
import { t } from '@/text/t';
import { errorMessage } from '@/utils/errors/errorMessage';
import { engineAccess } from '../../engineAccess';
import { setFirstModes } from '../../ops/firstModes';
import {
    completeSpawnRequest,
    getSpawnedSessionId,
    rememberSpawnedSession,
    resolveSpawnRequestId,
} from '../../ops/spawnRequestId';
import type { SpawnSessionResult } from '../../ops/spawnSession';
import { untilOnline } from '../../storage/signOfLife';
import { storage } from '../../storage/storage';
import { whenKnown } from '../../storage/whenKnown';
import { askedModes, askForSession } from './askForSession';
import { NEW_WORKTREE, NO_WORKTREE } from './jorviAgentSpawn';
import { putAway } from './putAway';
import { beginSessionEntry, clearSessionEntry, failSessionEntry, setSessionEntryPhase } from './sessionEntry';
import type { StartedDraft } from './startedDraft';
import type { StartPlan } from './startPlan';
import type { StartPhase } from './startProgress';
import { discardUnusedWorktree, keepWorktree, keepWorktreeAt, worktreeForRequest } from './startWorktree';
import { lookWhetherUnused, wasPutAway } from './unusedSession';

/** Tells a person how their start is getting on, on whichever screen they are by then. */
export interface StartView {
    showPhase(phase: StartPhase): void;
    alert(message: string): void;
    confirmNewFolder(directory: string): Promise<boolean>;
}

interface StartOrder {
    plan: StartPlan;
    startedDraft: StartedDraft;
    openSession(sessionId: string): void;
    /** Opens the session as soon as it exists. Its screen then shows how it comes up. */
    entersEarly: boolean;
    /**
     * The start of a chat runs beside others. Nobody goes on with the session that it leaves when it fails, and no other
     * start stops that session.
     */
    isChat: boolean;
}

/**
 * Whose the session is that a computer has made for a start.
 * - "own": the start runs, so nobody else has used the session. Another phone may have put it away all the same.
 * - "in doubt": the start has ended, or the phone has slept meanwhile. Others may have used the session, so the relay is
 *   asked before anything is written to it, and before it is stopped. One that they have used is left to them, and the
 *   task begins in another.
 * - "given up": somebody has opened the session on this phone, or has written to it. The start no longer stops it, but
 *   its first message still goes there. If they end it, the start ends as well.
 *
 * The session of a start that has failed waits for the next start. One with the same choices goes on with it, any other
 * stops it.
 */
type Hold = 'own' | 'in doubt' | 'given up';

/** Longer than any computer takes to make a session. If more time has passed, the phone has slept during the start. */
const SLEPT_MS = 5 * 60_000;

/** Requests to which Kez gave no final answer. The next answer may be a session that was made for an earlier start. */
const unanswered = new Set<string>();

/** Carries out one start: asks a computer for a session, gives it the first message, and opens it. */
export class SessionStart {
    /** The session is open, so its task has begun. */
    hasOpened = false;
    /** Somebody has ended the session on this phone before it had its task. */
    isCalledOff = false;
    private clientRequestId = '';
    private hold: Hold = 'own';
    /** When it was last certain that nobody else had used the session. */
    private certainAt = Date.now();
    /** The session that the computer has made when it was asked. */
    private madeId: string | undefined;
    /** What was ended on this phone during the start. The session may be in the lists before the computer names it. */
    private readonly endedIds = new Set<string>();
    /** Whoever ends one of these, such as a session that an earlier start has left, does not mean this task. */
    private readonly earlierIds = new Set(Object.keys(storage.getState().sessions));
    private readonly cancellation = new AbortController();
    private readonly canceled: Promise<undefined>;

    constructor(
        readonly order: StartOrder,
        private view: StartView,
    ) {
        // An earlier start may have made the chosen worktree, and would remove it together with its session.
        for (const folder of [order.plan.directory, order.plan.worktree]) keepWorktreeAt(folder);
        const { signal } = this.cancellation;
        this.canceled = new Promise((resolve) => signal.addEventListener('abort', () => resolve(undefined)));
    }

    /** Resolves when the session is open. If it is not, the person has been told why, or has canceled the start. */
    run(): Promise<void> {
        return this.untilCanceled(this.perform());
    }

    /** Somebody has asked for the same once more, and waits on another screen. */
    follow(view: StartView, openSession: StartOrder['openSession']): void {
        this.view = view;
        this.order.openSession = openSession;
    }

    /**
     * Ends the start at once. If the computer still makes a session for it, that session is stopped as soon as it is
     * known.
     */
    cancel(): void {
        this.cancellation.abort();
        completeSpawnRequest(this.clientRequestId);
    }

    /** Called when somebody ends a session on this phone. */
    heedEnd(sessionId: string): void {
        if (!this.earlierIds.has(sessionId)) this.endedIds.add(sessionId);
        this.callOffIfEnded();
    }

    /** Whether something was ended that may turn out to be the session of this start. */
    get mayBeCalledOff(): boolean {
        return this.madeId === undefined && this.endedIds.size > 0;
    }

    /** The session is left to whoever ends it: they are asked about its worktree, and may also change their mind. */
    private callOffIfEnded(): void {
        if (this.madeId === undefined || !this.endedIds.has(this.madeId)) return;
        this.isCalledOff = true;
        this.giveUp();
        this.cancel();
    }

    untilCanceled<Result>(work: Promise<Result>): Promise<Result | undefined> {
        return Promise.race([work, this.canceled]);
    }

    private get isCanceled(): boolean {
        return this.cancellation.signal.aborted;
    }

    private showPhase(phase: StartPhase): void {
        if (!this.isCanceled) this.view.showPhase(phase);
    }

    private async perform(): Promise<void> {
        if (this.isCanceled) return;
        this.clientRequestId = this.requestId();
        const leftId = getSpawnedSessionId(this.clientRequestId);
        if (leftId !== undefined || unanswered.has(this.clientRequestId)) this.hold = 'in doubt';
        try {
            const sessionId = await this.findOrMakeSession(leftId);
            if (sessionId !== undefined) await this.takeOver(sessionId, sessionId === leftId);
        } catch (error) {
            if (!this.isCanceled) this.view.alert(errorMessage(error, 'Failed to start session'));
        } finally {
            if (this.hold === 'own') this.hold = 'in doubt';
        }
    }

    // --- Whose the session is

    private get isInDoubt(): boolean {
        return this.hold === 'in doubt' || Date.now() - this.certainAt > SLEPT_MS;
    }

    /** Throws if the relay does not answer: the first message might go into somebody else's conversation. */
    private async isOurs(sessionId: string): Promise<boolean> {
        if (!this.isInDoubt) return !wasPutAway(sessionId);
        const use = await lookWhetherUnused(sessionId);
        if (use === 'unknown') throw new Error(t('modals.serverUnreachable'));
        if (use === 'used' || (use === 'unused' && !(await untilOnline(sessionId)))) return false;
        if (this.hold === 'in doubt') this.hold = 'own';
        this.certainAt = Date.now();
        return true;
    }

    private giveUp(): void {
        this.hold = 'given up';
        keepWorktree(this.clientRequestId);
        completeSpawnRequest(this.clientRequestId);
    }

    /** Stops the session, and removes the worktree that was made for it. */
    private async stop(sessionId: string): Promise<void> {
        const { clientRequestId, order } = this;
        const isGivenUp = () => this.hold === 'given up' || engineAccess().wasOpened(sessionId);
        const isUsed = async () => this.isInDoubt && ['used', 'unknown'].includes(await lookWhetherUnused(sessionId));
        completeSpawnRequest(clientRequestId);
        try {
            const hasEnded =
                !isGivenUp() && !(await isUsed()) && !isGivenUp() && (await putAway(order.plan, sessionId));
            if (hasEnded) await discardUnusedWorktree(clientRequestId);
            else keepWorktree(clientRequestId);
        } catch (error) {
            console.error('Failed to stop abandoned session:', error);
        }
    }

    // --- On the computer

    private requestId(): string {
        const { isChat, plan } = this.order;
        return isChat ? random.uuid() : resolveSpawnRequestId(plan.signature);
    }

    private async findOrMakeSession(leftId: string | undefined): Promise<string | undefined> {
        const sessionId = leftId ?? (await this.makeSession());
        if (sessionId === undefined || (await this.isOurs(sessionId))) return sessionId;
        this.giveUp();
        if (this.isCanceled) return undefined;
        this.clientRequestId = this.requestId();
        this.hold = 'own';
        return this.makeSession();
    }

    /** Undefined if there is no session. The person then knows why, or has canceled the start. */
    private async makeSession(): Promise<string | undefined> {
        let answer: SpawnSessionResult | undefined;
        try {
            const directory = await this.chooseDirectory();
            if (!this.isCanceled) answer = await this.ask(directory, false);
            if (answer?.type !== 'success') return undefined;
            this.madeId = answer.sessionId;
            this.callOffIfEnded();
            return answer.sessionId;
        } finally {
            if (answer?.type !== 'success') this.leaveWorktree(answer);
        }
    }

    private async chooseDirectory(): Promise<string> {
        const { worktree, worktreeMachine, directory } = this.order.plan;
        if (worktree !== NEW_WORKTREE) return worktree === NO_WORKTREE ? directory : worktree;
        if (!worktreeMachine) return directory;
        const made = await worktreeForRequest(this.clientRequestId, worktreeMachine.id, directory);
        if (!made.success) throw new Error(made.error || 'Failed to create worktree');
        this.showPhase('spawning');
        return made.worktreePath;
    }

    private async ask(directory: string, approvedNewDirectoryCreation: boolean): Promise<SpawnSessionResult> {
        const { order, clientRequestId } = this;
        this.certainAt = Date.now();
        const request = { clientRequestId, directory, approvedNewDirectoryCreation };
        const answer = await askForSession(order.plan, request, () => this.isCanceled);
        if (answer.type === 'success' || this.isCanceled) return answer;
        if (answer.type === 'requestToApproveDirectoryCreation') {
            const isAgreed = await this.view.confirmNewFolder(answer.directory);
            return isAgreed && !this.isCanceled ? this.ask(directory, true) : answer;
        }
        this.view.alert(answer.type === 'pending' ? t('newSession.notReadyYet') : answer.errorMessage);
        return answer;
    }

    /** Called when no session is known to work in the worktree that was made for this start. */
    private leaveWorktree(answer: SpawnSessionResult | undefined): void {
        const { clientRequestId } = this;
        const failure = answer?.type === 'error' ? answer : undefined;
        // The computer was never asked. The next attempt uses the same worktree.
        if (failure?.isUnsent && !this.isCanceled) return;
        const mayComeLate = answer?.type === 'pending' || failure?.isUncertain;
        // A session may still come up in the worktree. Kez returns that session when it is asked again. Any other
        // harness would start a second one in the same worktree, so the next attempt gets a new worktree.
        if (mayComeLate && this.order.plan.harness === 'kez') {
            unanswered.add(clientRequestId);
            return;
        }
        unanswered.delete(clientRequestId);
        if (mayComeLate) keepWorktree(clientRequestId);
        else void discardUnusedWorktree(clientRequestId);
    }

    // --- On the phone

    private async takeOver(sessionId: string, hasFailedBefore: boolean): Promise<void> {
        const { isChat, entersEarly } = this.order;
        if (this.isCanceled) return this.stop(sessionId);
        // The person may have found the session in a list even before the computer's answer came.
        if (engineAccess().wasOpened(sessionId)) this.giveUp();
        else if (!isChat) {
            const stop = () => void this.stop(sessionId);
            rememberSpawnedSession(this.clientRequestId, sessionId, stop, () => this.giveUp());
        }
        this.giveModes(sessionId);
        this.showPhase('opening');
        return entersEarly ? this.enter(sessionId) : this.open(sessionId, hasFailedBefore);
    }

    /** Opens the session once it is ready and has its first message. */
    private async open(sessionId: string, hasFailedBefore: boolean): Promise<void> {
        try {
            await this.untilCanceled(engineAccess().ensureSessionReady(sessionId));
        } catch (error) {
            // The next start would wait in vain as well, if there is one that goes on with this session.
            const isHopeless = hasFailedBefore || this.order.isChat;
            if (isHopeless && storage.getState().socketStatus === 'connected') void this.stop(sessionId);
            throw error;
        }
        // Somebody may have used the session while the phone slept. The next press of the button starts another one.
        if (!this.isCanceled && !(await this.isOurs(sessionId))) throw new Error(t('newSession.notReadyYet'));
        const isSent = await this.untilCanceled(this.sendFirstMessage(sessionId));
        if (isSent) {
            this.complete();
            this.show(sessionId);
        } else if (this.isCanceled) void this.stop(sessionId);
    }

    /** Opens the session at once, and reports to its screen from then on. */
    private async enter(sessionId: string): Promise<void> {
        beginSessionEntry(sessionId);
        this.show(sessionId);
        await this.settle(sessionId, () => setSessionEntryPhase(sessionId, 'initializing'));
    }

    private show(sessionId: string): void {
        this.hasOpened = true;
        this.order.openSession(sessionId);
    }

    /** Does what is left once the session is open. After a failure the session's screen lets the user try again. */
    private async settle(sessionId: string, onReady?: () => void): Promise<void> {
        try {
            await this.untilCanceled(engineAccess().ensureSessionReady(sessionId));
            if (!this.isCanceled) {
                onReady?.();
                if (await this.sendFirstMessage(sessionId)) this.complete();
                else if (!this.isCanceled) throw new Error(t('sessionEntry.firstMessageFailed'));
            }
            clearSessionEntry(sessionId);
        } catch (error) {
            if (this.isCanceled) clearSessionEntry(sessionId);
            else
                failSessionEntry(sessionId, errorMessage(error, 'Failed to sync session'), () =>
                    this.settle(sessionId),
                );
        }
    }

    /**
     * Kez has received its modes with the request. For any other agent they are set as soon as the session is known, so
     * that they apply to the first message and the user can still change them.
     */
    private giveModes(sessionId: string): void {
        const { plan } = this.order;
        if (plan.harness === 'kez') return;
        whenKnown(sessionId, () => setFirstModes(sessionId, plan.modes, [askedModes(plan)]));
    }

    /** True also when there is nothing to send. */
    private async sendFirstMessage(sessionId: string): Promise<boolean> {
        const { text, attachments } = this.order.plan.firstMessage;
        if (!text && attachments.length === 0) return !this.isCanceled;
        const { signal } = this.cancellation;
        return engineAccess().sendMessage(sessionId, text, { source: 'new_session', attachments, signal });
    }

    private complete(): void {
        completeSpawnRequest(this.clientRequestId);
        keepWorktree(this.clientRequestId);
        this.order.startedDraft.clear();
    }
}
