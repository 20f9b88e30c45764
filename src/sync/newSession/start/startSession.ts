import { random } from '@/platform/cryptography/random';
import { t } from '@/text/t';
import { errorMessage } from '@/utils/errors/errorMessage';
import { engineAccess } from '../../engineAccess';
import { setFirstModes } from '../../ops/firstModes';
import {
    beginSpawnAttempt,
    completeSpawnRequest,
    endSpawnAttempt,
    getSpawnedSessionId,
    mayGiveEarlierSession,
    rememberSpawnedSession,
    renewSpawnRequest,
    resolveSpawnRequestId,
} from '../../ops/spawnRequestId';
import { untilOnline } from '../../storage/signOfLife';
import { storage } from '../../storage/storage';
import { whenKnown } from '../../storage/whenKnown';
import { askedModes, askForSession } from './askForSession';
import { NEW_WORKTREE, NO_WORKTREE } from './jorviAgentSpawn';
import type { PutAway } from './putAway';
import { beginSessionEntry, clearSessionEntry, failSessionEntry, setSessionEntryPhase } from './sessionEntry';
import type { StartedDraft } from './startedDraft';
import type { StartPlan } from './startPlan';
import type { StartPhase } from './startProgress';
import { discardUnusedWorktree, keepWorktree, keepWorktreeAt, worktreeForRequest } from './startWorktree';
import { lookWhetherUnused } from './unusedSession';

/** The screen that shows a start to the user. */
export interface StartView {
    /** False once the screen is gone. The start then shows no more questions or errors. */
    isShown(): boolean;
    showPhase(phase: StartPhase): void;
    alert(message: string): void;
    confirmNewFolder(directory: string): Promise<boolean>;
}

/** How the starts of the form, of chats and of all other screens differ. */
export interface StartManner {
    putAway: PutAway;
    /** The start ends when its screen is left, even if the computer has made the session by then. */
    endsWithView: boolean;
    /**
     * When the user agrees to create a missing folder, the whole start begins again, with everything that has changed
     * since.
     */
    beginsAnewForFolder: boolean;
    /**
     * The next start with other choices stops the session that this one has made. With the same choices it goes on with
     * that session.
     */
    givesWay: boolean;
}

interface StartOrder {
    plan: StartPlan;
    startedDraft: StartedDraft;
    /** The user has agreed to create the folder if it is missing. */
    approvedFolder: boolean;
    openSession(sessionId: string): void;
    /** Opens the session as soon as it exists. Its screen then shows how it comes up. */
    entersEarly: boolean;
}

/** Longer than any computer takes to make a session. If more time has passed, the phone has slept during the start. */
const SLEPT_MS = 5 * 60_000;

/** Carries out one start, from the plan to a session that has its first message. */
export class SessionStart {
    clientRequestId: string;
    /** The first message is queued, so the start can no longer be canceled. */
    isAccepted = false;
    /**
     * The user has agreed to create a missing folder. This start has ended, and a new one has to begin with that
     * permission.
     */
    wantsNewFolder = false;
    private readonly cancellation = new AbortController();
    private readonly canceled: Promise<undefined>;
    /** The session may be that of an earlier attempt, and others may have used it since. */
    private mayBeUsed: boolean;
    /** When the computer was asked for the session. */
    private askedAt = Date.now();
    /** The start has ended, and from now on others may use its session. */
    private isOver = false;
    private hasOpened = false;
    /** True until the session is used or stopped. */
    private mayStop = true;
    /** The computer has returned no session, but may still be making one. */
    private mayComeLate = false;
    /** There was no connection, so the computer was never asked for the session. */
    private isUnsent = false;

    constructor(
        private readonly order: StartOrder,
        private readonly view: StartView,
        private readonly manner: StartManner,
    ) {
        // Keeps the folder of this start. This comes before the new request id, which abandons the previous start and
        // removes its worktree: that may be this very folder.
        for (const folder of [order.plan.directory, order.plan.worktree]) keepWorktreeAt(folder);
        this.clientRequestId = manner.givesWay ? resolveSpawnRequestId(order.plan.signature) : random.uuid();
        this.mayBeUsed = mayGiveEarlierSession(this.clientRequestId);
        const { signal } = this.cancellation;
        this.canceled = new Promise((resolve) => signal.addEventListener('abort', () => resolve(undefined)));
    }

    /**
     * Ends the start at once. If the computer still makes a session for it, that session is stopped as soon as it is
     * known.
     */
    cancel(): void {
        this.cancellation.abort();
    }

    /** Resolves to whether a session was opened. If not, the user has been told why. */
    run(): Promise<boolean> {
        return Promise.race([this.perform(), this.canceled.then(() => this.hasOpened)]);
    }

    private get isCanceled(): boolean {
        return this.cancellation.signal.aborted;
    }

    private async perform(): Promise<boolean> {
        const { harness, worktree } = this.order.plan;
        beginSpawnAttempt(this.clientRequestId, () => this.cancel());
        try {
            this.showPhase(worktree === NEW_WORKTREE ? 'worktree' : 'spawning');
            const sessionId = await this.findOrMakeSession();
            return sessionId !== undefined && (await this.takeOver(sessionId));
        } catch (error) {
            if (!this.isCanceled) this.view.alert(errorMessage(error, 'Failed to start session'));
            return false;
        } finally {
            this.isOver = true;
            // Only Kez returns the same session when a request is repeated.
            endSpawnAttempt(this.clientRequestId, this.mayComeLate && harness === 'kez');
        }
    }

    /** Whether the phone has slept during the start. Others may have used the session meanwhile. */
    private get hasSlept(): boolean {
        return Date.now() - this.askedAt > SLEPT_MS;
    }

    private showPhase(phase: StartPhase): void {
        if (!this.isCanceled) this.view.showPhase(phase);
    }

    // --- On the computer

    /**
     * A new request leads to a new session. A repeated one may lead to a session that others use by now; then a new
     * session is made instead.
     */
    private async findOrMakeSession(): Promise<string | undefined> {
        const sessionId = getSpawnedSessionId(this.clientRequestId) ?? (await this.makeSession());
        if (sessionId === undefined || !this.mayBeUsed || (await this.isStillOurs(sessionId))) return sessionId;
        keepWorktree(this.clientRequestId);
        this.clientRequestId = renewSpawnRequest(this.clientRequestId);
        this.mayBeUsed = false;
        return this.isCanceled ? undefined : this.makeSession();
    }

    /** Throws if the relay does not answer: the first message might go into somebody else's conversation. */
    private async isStillOurs(sessionId: string): Promise<boolean> {
        const use = await lookWhetherUnused(sessionId);
        if (use === 'unknown') throw new Error(t('modals.serverUnreachable'));
        return use === 'unlisted' || (use === 'unused' && (await untilOnline(sessionId)));
    }

    private async makeSession(): Promise<string | undefined> {
        let sessionId: string | undefined;
        try {
            const directory = await this.chooseDirectory();
            if (!this.isCanceled) sessionId = await this.ask(directory, this.order.approvedFolder);
            return sessionId;
        } finally {
            if (sessionId === undefined && !this.wantsNewFolder) this.leaveWorktree();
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

    /** Undefined if there is no session. The user then knows why, or has left. */
    private async ask(directory: string, approvedNewDirectoryCreation: boolean): Promise<string | undefined> {
        const { order, view, manner, clientRequestId } = this;
        this.askedAt = Date.now();
        const answer = await askForSession(
            order.plan,
            { clientRequestId, directory, approvedNewDirectoryCreation },
            // A canceled start goes on asking, to learn which session it has to stop.
            () => this.isCanceled || view.isShown(),
            () => this.isCanceled,
        );
        if (answer.type === 'success') return answer.sessionId;

        const canTell = view.isShown() && !this.isCanceled;
        if (answer.type === 'requestToApproveDirectoryCreation') {
            const agreed = canTell && (await view.confirmNewFolder(answer.directory));
            if (!agreed || this.isCanceled) return undefined;
            if (!manner.beginsAnewForFolder) return this.ask(directory, true);
            this.wantsNewFolder = true;
            return undefined;
        }
        this.mayComeLate = answer.type === 'pending' || answer.isUncertain === true;
        this.isUnsent = answer.type === 'error' && answer.isUnsent === true;
        if (canTell) view.alert(answer.type === 'pending' ? t('newSession.notReadyYet') : answer.errorMessage);
        return undefined;
    }

    /** Called when no session is known to work in the worktree that was made for this start. */
    private leaveWorktree(): void {
        // The next attempt uses the same worktree.
        if (this.isUnsent && !this.isCanceled) return;
        if (!this.mayComeLate) void discardUnusedWorktree(this.clientRequestId);
        // A session may still come up in the worktree. Kez returns that session when it is asked again. Any other
        // harness would start a second one in the same worktree, so the next attempt gets a new worktree.
        else if (this.order.plan.harness !== 'kez') keepWorktree(this.clientRequestId);
    }

    // --- On the phone

    private async takeOver(sessionId: string): Promise<boolean> {
        const hasLeft = this.manner.endsWithView && !this.view.isShown() && !engineAccess().wasOpened(sessionId);
        if (this.isCanceled || hasLeft) return this.giveUp(sessionId);
        const abandon = () => {
            this.cancel();
            this.stop(sessionId);
        };
        const release = () => {
            this.mayStop = false;
            keepWorktree(this.clientRequestId);
        };
        if (this.manner.givesWay) rememberSpawnedSession(this.clientRequestId, sessionId, abandon, release);
        // Another start has taken the place of this one, so the line above has abandoned the session.
        if (this.isCanceled) return false;
        this.giveModes(sessionId);
        this.showPhase('opening');
        return this.order.entersEarly ? this.enter(sessionId) : this.open(sessionId);
    }

    /** Opens the session once it is ready and has its first message. */
    private async open(sessionId: string): Promise<boolean> {
        try {
            await this.untilCanceled(engineAccess().ensureSessionReady(sessionId));
        } catch (error) {
            // Stops the session if no later start will go on with it, or if an earlier attempt has already failed with
            // it: it may be deleted, and the next start then makes a new one.
            if ((this.mayBeUsed || !this.manner.givesWay) && storage.getState().socketStatus === 'connected')
                this.giveUp(sessionId);
            throw error;
        }
        // While the phone slept, somebody may have used the session on another device. Then the first message is not
        // sent, and the user can start again.
        if (this.hasSlept && !(await this.isStillOurs(sessionId))) throw new Error(t('newSession.notReadyYet'));
        if (!this.isWanted()) return this.giveUp(sessionId);
        if (await this.untilCanceled(this.sendFirstMessage(sessionId, () => this.isWanted()))) {
            this.complete();
            this.show(sessionId);
            return true;
        }
        // The next start with the same choices goes on with this session.
        return this.isWanted() ? false : this.giveUp(sessionId);
    }

    /** Opens the session at once, and reports to its screen from then on. */
    private async enter(sessionId: string): Promise<boolean> {
        beginSessionEntry(sessionId);
        this.show(sessionId);
        await this.settle(sessionId, () => setSessionEntryPhase(sessionId, 'initializing'));
        return true;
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
                const isSent = await this.sendFirstMessage(sessionId, () => true);
                if (isSent) this.complete();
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
    private async sendFirstMessage(sessionId: string, isCurrent: () => boolean): Promise<boolean> {
        const { text, attachments } = this.order.plan.firstMessage;
        if (!text && attachments.length === 0) return true;
        return engineAccess().sendMessage(sessionId, text, {
            source: 'new_session',
            attachments,
            signal: this.cancellation.signal,
            isCurrent,
            onAccepted: () => {
                this.isAccepted = true;
                completeSpawnRequest(this.clientRequestId);
            },
        });
    }

    private complete(): void {
        completeSpawnRequest(this.clientRequestId);
        keepWorktree(this.clientRequestId);
        this.order.startedDraft.clear();
    }

    // --- Taking it back

    /**
     * Whether the first message is still meant for this session. That is so even if the user has already opened it from
     * a list.
     */
    private isWanted(): boolean {
        return !this.isCanceled && this.order.startedDraft.isCurrent();
    }

    private untilCanceled<Result>(work: Promise<Result>): Promise<Result | undefined> {
        return Promise.race([work, this.canceled]);
    }

    private giveUp(sessionId: string): false {
        completeSpawnRequest(this.clientRequestId);
        this.stop(sessionId);
        return false;
    }

    private stop(sessionId: string): void {
        // The user may have opened the session from a list, even before the computer's answer came.
        if (!this.mayStop || engineAccess().wasOpened(sessionId)) return;
        this.mayStop = false;
        this.putAway(sessionId)
            .then((hasEnded) =>
                hasEnded ? discardUnusedWorktree(this.clientRequestId) : keepWorktree(this.clientRequestId),
            )
            .catch((error) => console.error('Failed to stop abandoned session:', error));
    }

    /** Stops the session unless others use it by now. Resolves to whether it has ended. */
    private async putAway(sessionId: string): Promise<boolean> {
        const use = (this.isOver || this.hasSlept) && (await lookWhetherUnused(sessionId));
        if (use === 'used' || use === 'unknown') return false;
        return this.manner.putAway(this.order.plan, sessionId);
    }
}
