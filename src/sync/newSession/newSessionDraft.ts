import { create } from 'zustand';
import { shallow } from 'zustand/shallow';
import { rollBotFaceSeeds } from '@/utils/botDraft';
import { typedSince } from '@/utils/strings/typedSince';
import { ownEntry } from '@/utils/values/ownEntry';
import { joinTexts } from '../ops/sessionDraft';
import type { ImagePickerItem } from '../outgoing';
import type { AgentModeKey } from '../records';
import { loadNewSessionDraft, type StoredNewSessionDraft, saveNewSessionDraft } from '../storage/persistence';

/** How the agent is to work. Null where nothing was chosen. */
export type ChosenModes = Record<AgentModeKey, string | null>;

export const NO_MODES: ChosenModes = { permissionMode: null, modelMode: null, effortLevel: null };

/** What was typed and chosen for the next session. */
export interface NewSessionDraft {
    input: string;
    attachments: readonly ImagePickerItem[];
    /** The id of any machine under which the computer is registered. */
    selectedMachineId: string | null;
    /** As typed or picked, perhaps with "~". Never set together with a project. */
    selectedPath: string | null;
    selectedProjectId: string | null;
    /** The harness. */
    agentType: string;
    permissionMode: string | null;
    modelMode: string | null;
    effortLevel: string | null;
    /**
     * The modes that were chosen for other agents before the user switched to this one. Kept until a session begins.
     */
    modesOfOthers: Readonly<Record<string, ChosenModes>>;
    sessionType: 'simple' | 'worktree';
    /** The folder of an existing worktree or workspace; null with the type "worktree" asks for a new one. */
    worktreeKey: string | null;
    /** The start makes a bot in place of a session with a prompt. */
    createsBot: boolean;
    botName: string;
    botFaceSeeds: readonly string[];
    /** Which of the seeds is the bot's face. */
    botFaceSlot: number;
}

/** A prompt that was sent from the form and has not reached an agent yet, with its choices. */
type SentPrompt = KeptFields;

/** An agent has the prompt, or none could take it, or somebody has called its task off. */
export type PromptEnd = 'begun' | 'refused' | 'called off';

/** Whether the form still shows the prompt, but for its last letter: a Korean one may change as the next is typed. */
const shows = (input: string, prompt: SentPrompt): boolean => input.includes(prompt.input.trim().slice(0, -1));

/**
 * Whoever has changed the sent words is at the next task, if only by their last letter. So is whoever has changed the
 * choices and goes on from those words: the button offers to send them all.
 */
function isNextTask(form: KeptFields, prompt: SentPrompt): boolean {
    const typed = typedSince(prompt.input, form.input);
    if (typed === '') return false;
    return typed === form.input || !shallow(keptFields({ ...form, input: '' }), keptFields({ ...prompt, input: '' }));
}

/** The form's text, and behind it the prompts that it does not show. */
const withPrompts = (input: string, prompts: readonly SentPrompt[]): string =>
    prompts.length > 0 ? joinTexts([input, ...prompts.map((prompt) => prompt.input)]) : input;

interface NewSessionDraftActions {
    /** Counts how often somebody asked for the form. Beside a sidebar it may be on the screen already. */
    visit: number;
    beginVisit(): void;
    sentPrompts: readonly SentPrompt[];
    /**
     * The prompt to which the form's words belong: the last that was sent, until its writer begins anew. Nothing in the
     * form belongs to any other, even if the words are the same.
     */
    shownPrompt: SentPrompt | null;
    /**
     * The device keeps the prompt until it is settled, whatever is written in the form meanwhile. It takes the place of
     * one with the same words.
     */
    holdPrompt(prompt: SentPrompt): void;
    /**
     * The words that an agent has leave the form. All others stay there or come back. But a task that was called off
     * does not come back beside the next one.
     */
    settlePrompt(prompt: SentPrompt, end: PromptEnd): void;
    setInput(input: string): void;
    setAttachments(attachments: readonly ImagePickerItem[]): void;
    /** Selects another computer. The chosen folder and project belong to the previous one, so they are dropped. */
    setMachineId(id: string | null): void;
    /** Selects the same computer by another of its ids, and keeps the chosen folder and project. */
    renameMachineId(id: string): void;
    setPath(path: string | null): void;
    setProjectId(id: string | null): void;
    /**
     * Also switches to the modes that were chosen for this agent: what the previous agent was allowed to do is not
     * allowed to this one.
     */
    setAgentType(key: string): void;
    /**
     * Called when a session has begun. Otherwise the modes that were chosen for other agents could return unnoticed
     * days later.
     */
    forgetOtherAgents(): void;
    setPermissionMode(key: string | null): void;
    setModelMode(key: string | null): void;
    setEffortLevel(key: string | null): void;
    setSessionType(type: NewSessionDraft['sessionType']): void;
    setWorktreeKey(key: string | null): void;
    setCreatesBot(createsBot: boolean): void;
    setBotName(name: string): void;
    setBotFaceSlot(slot: number): void;
    rollBotFaces(): void;
}

type KeptFields = Omit<StoredNewSessionDraft, 'updatedAt'>;

/** The fields that are stored on the device. All others are lost when the app ends. */
const emptyForm: KeptFields = {
    input: '',
    selectedMachineId: null,
    selectedPath: null,
    selectedProjectId: null,
    agentType: 'claude',
    permissionMode: null,
    modelMode: null,
    effortLevel: null,
    sessionType: 'simple',
    worktreeKey: null,
};

function keptFields<Fields extends KeptFields>(from: Fields): KeptFields {
    const keys = Object.keys(emptyForm) as (keyof KeptFields)[];
    return Object.fromEntries(keys.map((key) => [key, from[key]])) as unknown as KeptFields;
}

/** Reads the stored fields once, and stores them again with each change. */
export function createNewSessionDraft() {
    return create<NewSessionDraft & NewSessionDraftActions>()((set, get) => {
        const keep = (changes: Partial<KeptFields>) => {
            const form = { ...get(), ...changes };
            const { input, sentPrompts, shownPrompt: last } = form;
            const shownPrompt = last && shows(input, last) && !isNextTask(form, last) ? last : null;
            set({ ...changes, shownPrompt });
            const hidden = sentPrompts.filter((sent) => sent !== shownPrompt);
            saveNewSessionDraft({
                ...keptFields(get()),
                input: withPrompts(input, hidden),
                updatedAt: Date.now(),
            });
        };
        return {
            ...keptFields(loadNewSessionDraft() ?? emptyForm),
            attachments: [],
            modesOfOthers: {},
            createsBot: false,
            botName: '',
            botFaceSeeds: rollBotFaceSeeds(),
            botFaceSlot: 0,
            sentPrompts: [],
            shownPrompt: null,
            visit: 0,

            beginVisit: () => set({ visit: get().visit + 1 }),
            holdPrompt: (prompt) => {
                const others = get().sentPrompts.filter(({ input }) => input.trim() !== prompt.input.trim());
                set({ sentPrompts: [...others, prompt], shownPrompt: prompt });
                keep({});
            },
            settlePrompt: (prompt, end) => {
                const { input, sentPrompts, shownPrompt } = get();
                if (!sentPrompts.includes(prompt)) return;
                const isShown = prompt === shownPrompt;
                const isWanted = end === 'refused' || (end === 'called off' && input.trim() === '');
                let settled = input;
                if (end === 'begun' && isShown) settled = typedSince(prompt.input, input);
                if (isWanted && !isShown) settled = withPrompts(input, [prompt]);
                // A new visit: no task that was sent from the form before may now take its writer away from words that have
                // just come back.
                if (isWanted && settled !== input) get().beginVisit();
                set({ sentPrompts: sentPrompts.filter((sent) => sent !== prompt) });
                keep({ input: settled });
            },
            setInput: (input) => keep({ input }),
            setAttachments: (attachments) => set({ attachments }),
            setMachineId: (selectedMachineId) =>
                keep({ selectedMachineId, selectedPath: null, selectedProjectId: null, worktreeKey: null }),
            renameMachineId: (selectedMachineId) => keep({ selectedMachineId }),
            setPath: (selectedPath) => keep({ selectedPath, selectedProjectId: null, worktreeKey: null }),
            setProjectId: (selectedProjectId) => keep({ selectedProjectId, selectedPath: null, worktreeKey: null }),
            setAgentType: (agentType) => {
                const { agentType: before, permissionMode, modelMode, effortLevel, modesOfOthers } = get();
                if (agentType === before) {
                    keep({ agentType });
                    return;
                }
                const left = { ...modesOfOthers, [before]: { permissionMode, modelMode, effortLevel } };
                set({ modesOfOthers: left });
                keep({ agentType, ...(ownEntry(left, agentType) ?? NO_MODES) });
            },
            forgetOtherAgents: () => set({ modesOfOthers: {} }),
            setPermissionMode: (permissionMode) => keep({ permissionMode }),
            setModelMode: (modelMode) => keep({ modelMode }),
            setEffortLevel: (effortLevel) => keep({ effortLevel }),
            setSessionType: (sessionType) => keep({ sessionType }),
            setWorktreeKey: (worktreeKey) => keep({ worktreeKey }),
            setCreatesBot: (createsBot) => set({ createsBot }),
            setBotName: (botName) => set({ botName }),
            setBotFaceSlot: (botFaceSlot) => set({ botFaceSlot }),
            rollBotFaces: () => set({ botFaceSeeds: rollBotFaceSeeds() }),
        };
    });
}

/** The app's one form. Views read a field with a selector, everybody else the whole with `getState`. */
export const useNewSessionDraft = createNewSessionDraft();
