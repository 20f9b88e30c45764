import { defined } from '@/utils/values/defined';
import { returnToDraft } from '../../ops/sessionDraft';
import { type NewSessionDraft, type PromptEnd, useNewSessionDraft } from '../newSessionDraft';

/** The form as it was when a start began, with the fields that the start was given in their place. */
export class StartedDraft {
    readonly draft: NewSessionDraft;
    private readonly given: Partial<NewSessionDraft>;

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
        if (!('input' in this.given)) useNewSessionDraft.getState().holdPrompt(this.draft);
    }

    /** Returns a prompt that did not reach an agent to the form, unless it is still there. */
    giveBack(reason: Exclude<PromptEnd, 'begun'>): void {
        useNewSessionDraft.getState().settlePrompt(this.draft, reason);
    }

    /** Removes from the form what the session has received. What was typed since then stays. */
    clear(): void {
        const { attachments, createsBot, botName, modesOfOthers } = this.draft;
        const live = useNewSessionDraft.getState();
        const isChosenSince = live.modesOfOthers !== modesOfOthers;
        if (!('agentType' in this.given) && !isChosenSince) live.forgetOtherAgents();
        if (createsBot) {
            if (live.botName === botName) live.setBotName('');
            live.rollBotFaces();
            live.setCreatesBot(false);
        } else if (!('input' in this.given)) {
            live.settlePrompt(this.draft, 'begun');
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
