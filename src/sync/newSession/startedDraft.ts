import { type NewSessionDraft, useNewSessionDraft } from './newSessionDraft';

const WATCHED_FIELDS = [
    ...(['selectedMachineId', 'selectedPath', 'agentType', 'permissionMode', 'modelMode', 'effortLevel'] as const),
    ...(['sessionType', 'worktreeKey', 'createsBot', 'botName', 'botFaceSeeds', 'botFaceSlot'] as const),
];

/** The form as a start took it, with what the starter gave in its place. */
export class StartedDraft {
    readonly draft: NewSessionDraft;
    private readonly isGiven: (field: keyof NewSessionDraft) => boolean;

    constructor(given: Partial<NewSessionDraft> = {}) {
        this.isGiven = (field) => given[field] !== undefined;
        const draft: NewSessionDraft = { ...useNewSessionDraft.getState() };
        // A folder stands in the place of the form's project.
        if (this.isGiven('selectedPath')) draft.selectedProjectId = null;
        for (const [field, value] of Object.entries(given))
            if (value !== undefined) Object.assign(draft, { [field]: value });
        this.draft = draft;
    }

    /** False once the user has chosen otherwise in the form. */
    isCurrent(): boolean {
        const live = useNewSessionDraft.getState();
        return WATCHED_FIELDS.every((field) => this.isGiven(field) || live[field] === this.draft[field]);
    }

    /** Takes out of the form what the session has got. What was typed since stays. */
    clear(): void {
        const { input, attachments, createsBot, botName } = this.draft;
        const live = useNewSessionDraft.getState();
        if (createsBot) {
            if (live.botName === botName) live.setBotName('');
            live.rollBotFaces();
            live.setCreatesBot(false);
        } else if (!this.isGiven('input')) {
            if (live.input === input) live.setInput('');
            if (live.attachments === attachments) live.setAttachments([]);
        }
    }
}
