import { appLifecycle } from '@/platform/app/appLifecycle';
import { isKezMetadataV1 } from '@/sync/agents/kezMetadata';
import { kezComposerClear } from '@/sync/ops/kezComposer';
import { holdDraft, joinTexts, onReturnedToDraft, saveSessionDraft } from '@/sync/ops/sessionDraft';
import { sessionOf } from '@/sync/storage/sessionOf';
import { storage } from '@/sync/storage/storage';
import type { StorageState } from '@/sync/storage/storageState';
import { ownEntry } from '@/utils/values/ownEntry';

const isBlank = (text: string) => text.trim() === '';

/**
 * Keeps the text of one composer and the stored draft of its session in step. A Kez session shares its draft with the
 * computer, so each change goes there at once and a change from there comes into the field. Other drafts rest on the
 * device, and are written every few seconds.
 */
export class DraftKeeper {
    /** What was last written to the store or taken from it. */
    private saved: string;
    private pending: ReturnType<typeof setTimeout> | undefined;
    private readonly subscriptions: (() => void)[];

    constructor(
        private readonly sessionId: string,
        private text: string,
        private readonly replaceText: (text: string) => void,
        private readonly pauseMs = 2_000,
    ) {
        this.saved = text;
        this.subscriptions = [
            appLifecycle.subscribe((state) => {
                if (state !== 'active') this.flush();
            }),
            storage.subscribe((state, previous) => {
                const draft = this.draftIn(state);
                if (draft !== this.draftIn(previous) && draft !== this.saved && this.isShared()) this.take(draft);
            }),
            onReturnedToDraft((id, returned) => {
                if (id === sessionId && !this.isShared()) this.replaceText(joinTexts([returned, this.text]));
            }),
            holdDraft({
                sessionId,
                giveAway: () => {
                    const given = this.text;
                    this.text = '';
                    this.take('');
                    return given;
                },
            }),
        ];
    }

    textChanged(text: string): void {
        if (text === this.text) return;
        this.text = text;
        this.keep();
    }

    /** The composer comes into view. What it already holds is never replaced. */
    restore(): void {
        // A draft that has just been deleted must not come back.
        if (this.text === '') this.flush();
        const draft = this.draftIn(storage.getState());
        if (draft) {
            if (this.text === '') this.take(draft);
            return;
        }
        this.saved = '';
        // It may have been typed before the session was there.
        this.keep();
        this.flush();
    }

    clear(): void {
        this.settle('');
        if (this.isShared()) kezComposerClear(this.sessionId);
        else storage.getState().updateSessionDraft(this.sessionId, null);
    }

    close(): void {
        this.flush();
        for (const end of this.subscriptions) end();
    }

    private keep(): void {
        const { text, saved } = this;
        if (text === saved) this.dropPending();
        else if (this.isShared()) this.save(text);
        // The lists mark a session that has a draft, so its coming and going waits for nothing but the keystroke's end.
        else if (isBlank(text) !== isBlank(saved)) this.saveIn(0);
        else if (isBlank(text)) this.dropPending();
        // Whoever types without a pause may lose the app at any moment too.
        else if (this.pending === undefined) this.saveIn(this.pauseMs);
    }

    private saveIn(ms: number): void {
        this.dropPending();
        this.pending = setTimeout(() => this.flush(), ms);
    }

    private flush(): void {
        if (this.pending !== undefined) this.save(this.text);
    }

    private save(text: string): void {
        this.settle(text);
        saveSessionDraft(this.sessionId, text);
    }

    private take(draft: string): void {
        this.settle(draft);
        this.replaceText(draft);
    }

    private settle(text: string): void {
        this.saved = text;
        this.dropPending();
    }

    private dropPending(): void {
        clearTimeout(this.pending);
        this.pending = undefined;
    }

    private draftIn({ sessions }: StorageState): string {
        return ownEntry(sessions, this.sessionId)?.draft ?? '';
    }

    private isShared(): boolean {
        return isKezMetadataV1(sessionOf(this.sessionId)?.metadata);
    }
}
