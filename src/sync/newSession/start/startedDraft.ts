import { typedSince } from '@/utils/strings/typedSince';
import { defined } from '@/utils/values/defined';
import { returnToDraft } from '../../ops/sessionDraft';
import { type NewSessionDraft, useNewSessionDraft } from '../newSessionDraft';

/** The form as it was when a start began, with the fields that the start was given in their place. */
export class StartedDraft {
    readonly draft: NewSessionDraft;
    private readonly given: Partial<NewSessionDraft>;
    /**
     * Once its writer has begun anew, or has sent the form again, nothing in the form belongs to this prompt, even if the
     * words are the same.
     */
    private isInForm = true;
    private stopFollowing = () => {};

    constructor(given: Partial<NewSessionDraft> = {}) {
        this.given = defined(given);
        this.draft = {
            ...useNewSessionDraft.getState(),
            // A given folder replaces the project that is chosen in the form.
            ...('selectedPath' in this.given && { selectedProjectId: null }),
            ...this.given,
        };
    }

    /** Keeps the prompt until an agent has it: somebody may write the next task in the form meanwhile. */
    hold(): void {
        if ('input' in this.given) return;
        useNewSessionDraft.getState().holdPrompt(this.draft);
        // The last letter may still change, as a Korean one does with the next.
        const words = this.draft.input.trim().slice(0, -1);
        this.stopFollowing = useNewSessionDraft.subscribe(({ input, sentPrompts }) => {
            this.isInForm &&= input.includes(words) && sentPrompts.at(-1) === this.draft;
        });
    }

    /** Returns a prompt that did not reach an agent to the form, unless it is still there. */
    giveBack(): void {
        this.stopFollowing();
        useNewSessionDraft.getState().settlePrompt(this.draft, false);
    }

    /** Removes from the form what the session has received. What was typed since then stays. */
    clear(): void {
        const { input, attachments, createsBot, botName } = this.draft;
        const live = useNewSessionDraft.getState();
        if (!('agentType' in this.given)) live.forgetOtherAgents();
        if (createsBot) {
            if (live.botName === botName) live.setBotName('');
            live.rollBotFaces();
            live.setCreatesBot(false);
        } else if (!('input' in this.given)) {
            this.stopFollowing();
            live.settlePrompt(this.draft, true);
            if (this.isInForm) live.setInput(typedSince(input, live.input));
            live.setAttachments(live.attachments.filter((picture) => !attachments.includes(picture)));
        }
    }
}

/**
 * Moves the form's text into the session's draft. It was typed while this session was starting, and is not meant for
 * the next one.
 */
export function giveFormTextTo(sessionId: string): void {
    const { input, setInput } = useNewSessionDraft.getState();
    if (returnToDraft(sessionId, input)) setInput('');
}
