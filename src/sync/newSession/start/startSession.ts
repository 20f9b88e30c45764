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

/** Whoever shows a start to the user. */
export interface StartView {
    /** Once it is gone, it asks and tells nothing more. */
    isShown(): boolean;
    showPhase(phase: StartPhase): void;
    alert(message: string): void;
    confirmNewFolder(directory: string): Promise<boolean>;
}

/** In what the starts of the form differ from those of all other screens. */
export interface StartManner {
    putAway: PutAway;
    /** The start ends with its view, even when the computer has made the session by then. */
    endsWithView: boolean;
    /** The user's leave for a new folder begins the start anew, with all that has changed since. */
    beginsAnewForFolder: boolean;
    /** The next start that wants something else stops what this one has made. The same choices go on with it. */
    givesWay: boolean;
}

interface StartOrder {
    plan: StartPlan;
    startedDraft: StartedDraft;
    /** The user has agreed that a missing folder be made. */
    approvedFolder: boolean;
    openSession(sessionId: string): void;
    /** Opens the session as soon as it exists. Its screen then shows how it comes up. */
    entersEarly: boolean;
}

/** Longer than a computer takes to make a session: the phone has slept in the middle of the start. */
const SLEPT_MS = 5 * 60_000;

/** One way from a plan to a session that has its first message. */
export class SessionStart {
    clientRequestId: string;
    /** The first message is queued: nobody can take the start back. */
    isAccepted = false;
    /** The user agreed to a new folder, and the start ended for another one that has this leave. */
    wantsNewFolder = false;
    private readonly cancellation = new AbortController();
    private readonly canceled: Promise<undefined>;
    /** The session may be that of an earlier attempt, and others may have used it since. */
    private mayBeUsed: boolean;
    /** When the computer was asked for the session. */
    private askedAt = Date.now();
    /** Others may use the session from now on. */
    private isOver = false;
    private hasOpened = false;
    /** Until the session is used or stopped. */
    private mayStop = true;
    /** No session was named, and yet there may be one soon. */
    private mayComeLate = false;
    /** The line had gone before the computer could be asked for the session. */
    private isUnsent = false;

    constructor(
        private readonly order: StartOrder,
        private readonly view: StartView,
        private readonly manner: StartManner,
    ) {
        // First: a new request abandons the start before it, which may have made this very folder.
        for (const folder of [order.plan.directory, order.plan.worktree]) keepWorktreeAt(folder);
        this.clientRequestId = manner.givesWay ? resolveSpawnRequestId(order.plan.signature) : random.uuid();
        this.mayBeUsed = mayGiveEarlierSession(this.clientRequestId);
        const { signal } = this.cancellation;
        this.canceled = new Promise((resolve) => signal.addEventListener('abort', () => resolve(undefined)));
    }

    /** Ends the start at once. What a computer still makes for it is taken back when it comes. */
    cancel(): void {
        this.cancellation.abort();
    }

    /** Whether a session was opened. Why not, the user has been told. */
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
            // Only Kez gives the same session for the same request.
            endSpawnAttempt(this.clientRequestId, this.mayComeLate && harness === 'kez');
        }
    }

    /** Others may have used its session meanwhile. */
    private get hasSlept(): boolean {
        return Date.now() - this.askedAt > SLEPT_MS;
    }

    private showPhase(phase: StartPhase): void {
        if (!this.isCanceled) this.view.showPhase(phase);
    }

    // --- On the computer

    /** What a new request gives is new. An old one may give a session that others use by now: then another is asked for. */
    private async findOrMakeSession(): Promise<string | undefined> {
        const sessionId = getSpawnedSessionId(this.clientRequestId) ?? (await this.makeSession());
        if (sessionId === undefined || !this.mayBeUsed || (await this.isStillOurs(sessionId))) return sessionId;
        keepWorktree(this.clientRequestId);
        this.clientRequestId = renewSpawnRequest(this.clientRequestId);
        this.mayBeUsed = false;
        return this.isCanceled ? undefined : this.makeSession();
    }

    /** Where nobody can tell, the first message might go to somebody else's conversation. */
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

    /** Undefined when there will be no session. The user knows why. */
    private async ask(directory: string, approvedNewDirectoryCreation: boolean): Promise<string | undefined> {
        const { order, view, manner, clientRequestId } = this;
        this.askedAt = Date.now();
        const answer = await askForSession(
            order.plan,
            { clientRequestId, directory, approvedNewDirectoryCreation },
            // A canceled start asks on: only so it learns which session to stop.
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

    /** No session works in the worktree that was made for this start, as far as anybody knows. */
    private leaveWorktree(): void {
        // The next press goes on in it.
        if (this.isUnsent && !this.isCanceled) return;
        if (!this.mayComeLate) void discardUnusedWorktree(this.clientRequestId);
        // Asked again, Kez gives the session that it made there. Any other harness would put a second one beside it.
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
        // Another start has taken the place of this one, which is abandoned by now.
        if (this.isCanceled) return false;
        this.giveModes(sessionId);
        this.showPhase('opening');
        return this.order.entersEarly ? this.enter(sessionId) : this.open(sessionId);
    }

    /** Opens the session when it has all that it needs. */
    private async open(sessionId: string): Promise<boolean> {
        try {
            await this.untilCanceled(engineAccess().ensureSessionReady(sessionId));
        } catch (error) {
            // Nobody else goes on with it, or not for the first time. It may be deleted: the next start makes a new one.
            if ((this.mayBeUsed || !this.manner.givesWay) && storage.getState().socketStatus === 'connected')
                this.giveUp(sessionId);
            throw error;
        }
        // Somebody may have gone on in it elsewhere. Whoever still wants the task to begin sends it once more.
        if (this.hasSlept && !(await this.isStillOurs(sessionId))) throw new Error(t('newSession.notReadyYet'));
        if (!this.isWanted()) return this.giveUp(sessionId);
        if (await this.untilCanceled(this.sendFirstMessage(sessionId, () => this.isWanted()))) {
            this.complete();
            this.show(sessionId);
            return true;
        }
        // The next start with the same choices goes on in this session.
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

    /** All that is left to do in an open session. After a failure the user can have it done again. */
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

    /** Kez takes the modes with the request. Any other agent has them before the first message, and its user may choose. */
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

    /** Whether the first message is still meant for this session. Its user may be looking at it already. */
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
        // A list may have shown it to its user before the computer's answer came.
        if (!this.mayStop || engineAccess().wasOpened(sessionId)) return;
        this.mayStop = false;
        this.putAway(sessionId)
            .then((hasEnded) =>
                hasEnded ? discardUnusedWorktree(this.clientRequestId) : keepWorktree(this.clientRequestId),
            )
            .catch((error) => console.error('Failed to stop abandoned session:', error));
    }

    /** Whether it has ended. One that others use by now goes on. */
    private async putAway(sessionId: string): Promise<boolean> {
        const use = (this.isOver || this.hasSlept) && (await lookWhetherUnused(sessionId));
        if (use === 'used' || use === 'unknown') return false;
        return this.manner.putAway(this.order.plan, sessionId);
    }
}
