import { typedSince } from '@/utils/strings/typedSince';
import { defined } from '@/utils/values/defined';
import { returnToDraft } from '../../ops/sessionDraft';
import { type NewSessionDraft, useNewSessionDraft } from '../newSessionDraft';

const WATCHED_FIELDS = [
    'selectedMachineId',
    'selectedPath',
    'agentType',
    'permissionMode',
    'modelMode',
    'effortLevel',
    'sessionType',
    'worktreeKey',
    'createsBot',
    'botName',
    'botFaceSeeds',
    'botFaceSlot',
] as const;

/** The form as a start took it, with what the starter gave in its place. */
export class StartedDraft {
    readonly draft: NewSessionDraft;
    private readonly given: Partial<NewSessionDraft>;

    constructor(given: Partial<NewSessionDraft> = {}) {
        this.given = defined(given);
        this.draft = {
            ...useNewSessionDraft.getState(),
            // A folder stands in the place of the form's project.
            ...('selectedPath' in this.given && { selectedProjectId: null }),
            ...this.given,
        };
    }

    /** False once the user has chosen otherwise in the form. */
    isCurrent(): boolean {
        const live = useNewSessionDraft.getState();
        return WATCHED_FIELDS.every((field) => field in this.given || live[field] === this.draft[field]);
    }

    /** Takes out of the form what the session has got. What was typed since stays. */
    clear(): void {
        const { input, attachments, createsBot, botName } = this.draft;
        const live = useNewSessionDraft.getState();
        if (!('agentType' in this.given)) live.forgetOtherAgents();
        if (createsBot) {
            if (live.botName === botName) live.setBotName('');
            live.rollBotFaces();
            live.setCreatesBot(false);
        } else if (!('input' in this.given)) {
            live.setInput(typedSince(input, live.input));
            live.setAttachments(live.attachments.filter((picture) => !attachments.includes(picture)));
        }
    }
}

/** What was typed in the form while its session came up is meant for that session, and not for the next one. */
export function giveFormTextTo(sessionId: string): void {
    const { input, setInput } = useNewSessionDraft.getState();
    if (returnToDraft(sessionId, input)) setInput('');
}
