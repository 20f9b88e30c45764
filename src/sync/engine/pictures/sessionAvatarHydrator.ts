import type { AsyncLock } from '@/utils/async/lock';
import { type LoadedAvatar, type SessionAvatarDescriptor, sameSessionAvatar } from '@/wire/sessionAvatar';
import type { Session } from '../../records';
import type { EngineTimers } from '../engineTimers';

const TIMEOUT_MS = 15_000;

interface AvatarLoad {
    descriptor: SessionAvatarDescriptor;
    controller: AbortController;
}

interface Environment {
    read(sessionId: string): Session | undefined;
    /** Null when the picture cannot be fetched. */
    load(sessionId: string, descriptor: SessionAvatarDescriptor, signal: AbortSignal): Promise<LoadedAvatar | null>;
    publish(sessionId: string, avatar: LoadedAvatar): void;
    timers: Pick<EngineTimers, 'after'>;
    /** Says how many pictures may be asked for at once. */
    turns: AsyncLock;
}

/** Loads the sessions' pictures in the background, one per session. */
export class SessionAvatarHydrator {
    private readonly pending = new Map<string, AvatarLoad>();
    /**
     * Pictures that could not be loaded. Sessions are written all the time, and without this each write would ask for
     * them again.
     */
    private readonly failed = new Map<string, SessionAvatarDescriptor>();

    constructor(private readonly environment: Environment) {}

    /** Call it whenever the session was written: loads its picture if that has changed. */
    refresh(sessionId: string): void {
        const session = this.environment.read(sessionId);
        const descriptor = session?.avatarDescriptor ?? null;
        const pending = this.pending.get(sessionId);
        if (descriptor && pending && sameSessionAvatar(pending.descriptor, descriptor)) return;
        if (pending) this.cancel(sessionId);
        if (!descriptor) return;
        const loaded = session?.avatar;
        if (loaded?.ref === descriptor.ref && loaded.version === descriptor.version) return;
        if (sameSessionAvatar(this.failed.get(sessionId) ?? null, descriptor)) return;
        void this.load(sessionId, { descriptor, controller: new AbortController() });
    }

    /** Tries once more to load the pictures that could not be loaded. */
    retryFailed(): void {
        const sessionIds = [...this.failed.keys()];
        this.failed.clear();
        for (const sessionId of sessionIds) this.refresh(sessionId);
    }

    cancel(sessionId: string): void {
        this.pending.get(sessionId)?.controller.abort();
        this.pending.delete(sessionId);
        this.failed.delete(sessionId);
    }

    clear(): void {
        for (const sessionId of [...this.pending.keys()]) this.cancel(sessionId);
        this.failed.clear();
    }

    private async load(sessionId: string, load: AvatarLoad): Promise<void> {
        const { descriptor, controller } = load;
        const { environment } = this;
        this.pending.set(sessionId, load);
        const avatar = await environment.turns.inLock(() => this.fetch(sessionId, load));
        // Superseded by another picture, or the session is gone.
        if (this.pending.get(sessionId) !== load) return;
        this.pending.delete(sessionId);
        if (!avatar || controller.signal.aborted) {
            this.failed.set(sessionId, descriptor);
        } else if (sameSessionAvatar(environment.read(sessionId)?.avatarDescriptor ?? null, descriptor)) {
            environment.publish(sessionId, avatar);
        }
    }

    private async fetch(sessionId: string, { descriptor, controller }: AvatarLoad): Promise<LoadedAvatar | null> {
        if (controller.signal.aborted) return null;
        const stopTimer = this.environment.timers.after(TIMEOUT_MS, () => controller.abort());
        const avatar = await this.environment.load(sessionId, descriptor, controller.signal).catch(() => null);
        stopTimer();
        return avatar;
    }
}
