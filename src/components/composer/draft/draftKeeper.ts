import { appLifecycle } from '@/platform/app/appLifecycle';
import { isKezMetadataV1 } from '@/sync/agents/kezMetadata';
import { kezComposerClear } from '@/sync/ops/kezComposer';
import { followDraft, joinTexts, saveSessionDraft } from '@/sync/ops/sessionDraft';
import { sessionOf } from '@/sync/storage/sessionOf';
import { storage } from '@/sync/storage/storage';
import type { StorageState } from '@/sync/storage/storageState';
import { ownEntry } from '@/utils/values/ownEntry';

const isBlank = (text: string) => text.trim() === '';

/**
 * Keeps the text of one composer and the stored draft of its session the same. A Kez session shares its draft with the
 * computer: each change is sent there at once, and a change from there appears in the field. Other drafts stay on this
 * device, and are written every few seconds.
 *
 * Two screens of the back stack may show the same session. The store has the text that was written last: a screen that
 * is left saves its text, and takes the stored text when it is shown again.
 */
export class DraftKeeper {
    private text: string;
    private pending: ReturnType<typeof setTimeout> | undefined;
    private readonly subscriptions: (() => void)[];

    constructor(
        private readonly sessionId: string,
        /** The text that was last written to the store or taken from it. */
        private saved: string,
        private readonly replaceText: (text: string) => void,
        private readonly pauseMs = 2_000,
    ) {
        this.text = saved;
        this.subscriptions = [
            appLifecycle.subscribe((state) => {
                if (state !== 'active') this.store();
            }),
            storage.subscribe((state, previous) => {
                const draft = this.draftIn(state);
                if (draft !== this.draftIn(previous) && draft !== this.saved && this.isShared()) this.take(draft);
            }),
            followDraft({ sessionId, store: this.store, takeUp: this.takeUp }),
        ];
    }

    /**
     * Takes the text that the field has when this keeper starts. It may have been typed before the session and its
     * draft were there.
     */
    begin(text: string): void {
        const draft = this.draftIn(storage.getState());
        if (isBlank(text) || text === this.saved) {
            this.text = text;
            this.takeUp();
            return;
        }
        const whole = text.includes(draft) ? text : joinTexts([draft, text]);
        this.save(whole);
        if (whole !== text) this.replaceText(whole);
    }

    textChanged(text: string): void {
        if (text === this.text) return;
        this.text = text;
        this.keep();
    }

    /** Called when the screen is left, or when somebody else is about to change the draft. */
    readonly store = (): void => {
        if (this.pending !== undefined) this.save(this.text);
    };

    /**
     * Called when the screen is shown again, or when somebody else has changed the draft. What was typed since then
     * counts more than the stored draft.
     */
    readonly takeUp = (): void => {
        this.store();
        const draft = this.draftIn(storage.getState());
        if (draft !== this.text) this.take(draft);
    };

    clear(): void {
        this.settle('');
        if (this.isShared()) kezComposerClear(this.sessionId);
        else storage.getState().updateSessionDraft(this.sessionId, null);
    }

    close(): void {
        this.store();
        for (const end of this.subscriptions) end();
    }

    private keep(): void {
        const { text, saved } = this;
        if (text === saved) this.dropPending();
        else if (this.isShared()) this.save(text);
        // The lists mark a session that has a draft. So the first letter, and the removal of the last, are saved as
        // soon as the keystroke is handled.
        else if (isBlank(text) !== isBlank(saved)) this.saveIn(0);
        else if (isBlank(text)) this.dropPending();
        // A running timer is not restarted: the app may also end while somebody types without a pause.
        else if (this.pending === undefined) this.saveIn(this.pauseMs);
    }

    private saveIn(ms: number): void {
        this.dropPending();
        this.pending = setTimeout(this.store, ms);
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
        this.text = text;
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
