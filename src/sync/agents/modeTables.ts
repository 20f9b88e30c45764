/*
 * Holds the built-in permission modes, models and effort levels for each agent, and hands them out
 * as picker options. For modes and models a flavor is first normalized to an agent key, so an
 * unknown one still gets a list; the getters then copy the rows, translating the descriptions of
 * the modes on the way. Effort levels take another path: their table is exported and looked up by
 * the flavor as it stands, then called with the model key. The model keys therefore tie the model
 * table to the effort maps.
 */
import type { PlainTextKey } from '@/text/keys';
import { type AgentKey, CLI_VERSION_WITH_AUTO, normalizeAgentKey } from './agentDefaults';

/**
 * What each agent's own command line offers, in the order of the pickers. The names are the agents' own and are not
 * translated. Sessions that tell their own lists do without these.
 */

export type Flavor = string | null | undefined;
/**
 * Callers that only compare keys may pass a function that returns its argument, since the
 * translation touches nothing but the descriptions.
 */
export type Translate = (key: PlainTextKey) => string;

export interface PermissionModeOption {
    /** The mode as it is sent to the agent. */
    key: string;
    /**
     * The first word has a use beyond display: the short label is taken from it, and so is the
     * rank when modes are sorted.
     */
    name: string;
    /**
     * Text that is ready to show, unlike the field of the same name in a table row, which holds a
     * text key.
     */
    description: string | null;
    /** The lowest command-line version that accepts the mode. */
    sinceCliVersion?: string;
    /** What a Kez harness says the mode amounts to. */
    semanticKind?: string | null;
    /** Shown, but not to be chosen. */
    disabled?: boolean;
}

export interface ModelModeOption {
    /**
     * Unique in its list, because options are looked up by it and the first match wins. For a Kez
     * model it includes the provider, as in acme:a.
     */
    key: string;
    name: string;
    description: string | null;
    /**
     * Decides the group in the picker. Options without it end up together in one group that has no
     * title.
     */
    providerId?: string;
    /**
     * Title of the group, taken from the group's first option; the provider id stands in when it
     * is absent.
     */
    providerName?: string;
    /**
     * The id without its provider, set for Kez models, where the key alone holds both parts.
     */
    modelId?: string;
    providerKind?: string;
    contextWindow?: number;
    serviceTiers?: string[];
    thinkingLevels?: string[];
    defaultThinkingLevel?: string | null;
    /**
     * Set together with disabled for a model that is selected but gone from the catalogue, so that
     * it is seen and cannot be picked again.
     */
    unavailable?: boolean;
    disabled?: boolean;
}

export interface EffortLevelOption {
    key: string;
    name: string;
    description?: string | null;
}

// --- Permission modes

interface PermissionModeRow {
    key: string;
    name: string;
    description: PlainTextKey;
    /**
     * Must survive the copy into an option, because the version filter reads it there. A row
     * without it passes for every version.
     */
    sinceCliVersion?: string;
}

/**
 * The record type demands a list for each agent key, so a new agent does not compile until it has
 * one. The order written here is the order shown, as built-in modes are not sorted by rank. Each
 * list has a default entry.
 */
const permissionModeTable: Record<AgentKey, readonly PermissionModeRow[]> = {
    claude: [
        {
            key: 'auto',
            name: 'Auto',
            description: 'agentInput.permissionMode.auto',
            sinceCliVersion: CLI_VERSION_WITH_AUTO,
        },
        { key: 'acceptEdits', name: 'Edits', description: 'agentInput.permissionMode.acceptEdits' },
        { key: 'plan', name: 'Plan', description: 'agentInput.permissionMode.plan' },
        { key: 'bypassPermissions', name: 'Yolo', description: 'agentInput.permissionMode.bypassPermissions' },
        { key: 'default', name: 'Default', description: 'agentInput.permissionMode.default' },
    ],
    codex: [
        {
            key: 'auto',
            name: 'Auto',
            description: 'agentInput.codexPermissionMode.autoDescription',
            sinceCliVersion: CLI_VERSION_WITH_AUTO,
        },
        { key: 'safe-yolo', name: 'Workspace', description: 'agentInput.codexPermissionMode.safeYoloDescription' },
        { key: 'read-only', name: 'Read', description: 'agentInput.codexPermissionMode.readOnlyDescription' },
        { key: 'yolo', name: 'Yolo', description: 'agentInput.codexPermissionMode.yoloDescription' },
        { key: 'default', name: 'Default', description: 'agentInput.codexPermissionMode.defaultDescription' },
    ],
    gemini: [
        { key: 'yolo', name: 'Yolo', description: 'agentInput.geminiPermissionMode.yolo' },
        { key: 'default', name: 'Default', description: 'agentInput.geminiPermissionMode.default' },
    ],
    openclaw: [
        { key: 'bypassPermissions', name: 'Yolo', description: 'agentInput.permissionMode.openclawInert' },
        { key: 'default', name: 'Default', description: 'agentInput.permissionMode.openclawInert' },
    ],
    agy: [
        { key: 'default', name: 'Default', description: 'agentInput.permissionMode.agyDefault' },
        { key: 'bypassPermissions', name: 'Yolo', description: 'agentInput.permissionMode.bypassPermissions' },
    ],
};

/**
 * Works in two steps so that an agent's getter can be made once, while the translation happens at
 * each call and follows the language then in force. Each row is copied, so changes to an option do
 * not reach the table.
 */
const permissionModesOf =
    (agent: AgentKey) =>
    (t: Translate): PermissionModeOption[] =>
        permissionModeTable[agent].map((row) => ({ ...row, description: t(row.description) }));

export const getClaudePermissionModes = permissionModesOf('claude');
export const getCodexPermissionModes = permissionModesOf('codex');
export const getGeminiPermissionModes = permissionModesOf('gemini');
export const getOpenClawPermissionModes = permissionModesOf('openclaw');
export const getAgyPermissionModes = permissionModesOf('agy');

/** An agent without a table gets the modes of the first agent. */
export function getHardcodedPermissionModes(flavor: Flavor, t: Translate): PermissionModeOption[] {
    return permissionModesOf(normalizeAgentKey(flavor))(t);
}

// --- Models

const anthropic = { providerId: 'anthropic', providerName: 'Anthropic' };
/**
 * Also lends its shape to the provider parameter of the model helper below; the other two
 * providers have the same fields.
 */
const openai = { providerId: 'openai', providerName: 'OpenAI' };
const google = { providerId: 'google', providerName: 'Google' };

/**
 * Without a provider the spread adds nothing, so the option has no provider fields at all. The
 * Gemini rows rely on this to stay in one untitled group.
 */
const model = (key: string, name: string, description: string | null, provider?: typeof openai): ModelModeOption => ({
    key,
    name,
    description,
    ...provider,
});

/**
 * The keys of codex and agy models recur in the effort maps further down and must match them
 * letter for letter. After a rename here alone, a codex model would fall back to the common levels
 * and an agy model would lose its levels.
 */
const modelTable: Record<AgentKey, readonly ModelModeOption[]> = {
    claude: [
        model('claude-fable-5-1', 'Fable 5.1', '1M context', anthropic),
        model('claude-fable-5', 'Fable 5', null, anthropic),
        model('claude-opus-5', 'Opus 5', null, anthropic),
        model('claude-opus-5[1m]', 'Opus 5 [1M]', '1M context', anthropic),
        model('claude-sonnet-5', 'Sonnet 5', null, anthropic),
    ],
    codex: [
        model('gpt-6-astra', 'GPT-6 Astra', 'most capable', openai),
        model('gpt-5.6-sol', 'GPT-5.6 Sol', null, openai),
        model('gpt-5.6-terra', 'GPT-5.6 Terra', null, openai),
        model('gpt-5.6-luna', 'GPT-5.6 Luna', null, openai),
    ],
    gemini: [
        model('gemini-3.1-pro-preview', 'Gemini 3.1 Pro', 'latest & most capable'),
        model('gemini-3-flash-preview', 'Gemini 3 Flash', 'latest & fast'),
        model('gemini-3.1-flash-lite-preview', 'Gemini 3.1 Flash Lite', 'latest & fastest'),
        model('gemini-2.5-pro', 'Gemini 2.5 Pro', 'most capable'),
        model('gemini-2.5-flash', 'Gemini 2.5 Flash', 'fast & efficient'),
        model('gemini-2.5-flash-lite', 'Gemini 2.5 Flash Lite', 'fastest'),
    ],
    openclaw: [model('default', 'Default model', null)],
    agy: [
        model('Gemini 3.8 Flash', 'Gemini 3.8 Flash', null, google),
        model('Claude Sonnet 4.6 (Thinking)', 'Claude Sonnet 4.6 (Thinking)', null, anthropic),
        model('Claude Opus 4.6 (Thinking)', 'Claude Opus 4.6 (Thinking)', null, anthropic),
        model('GPT-OSS 120B (Medium)', 'GPT-OSS 120B (Medium)', null, openai),
    ],
};

/**
 * Copies the list but not its rows. A caller may add to or reorder the result, but changing a
 * field of an option would change the table for later calls.
 */
const modelModesOf = (agent: AgentKey) => (): ModelModeOption[] => [...modelTable[agent]];

export const getClaudeModelModes = modelModesOf('claude');
export const getCodexModelModes = modelModesOf('codex');
export const getGeminiModelModes = modelModesOf('gemini');
export const getOpenClawModelModes = modelModesOf('openclaw');
export const getAgyModelModes = modelModesOf('agy');

/** Has the parameters of `getHardcodedPermissionModes`, though a model's name is the same in every language. */
export function getHardcodedModelModes(flavor: Flavor, _t?: Translate): ModelModeOption[] {
    return modelModesOf(normalizeAgentKey(flavor))();
}

// --- Effort

const upToHigh = ['low', 'medium', 'high'];
/**
 * Each list extends the one before, from weakest to strongest. The order matters beyond display:
 * an agent without a default effort starts with the last level, which is taken as the highest.
 */
const upToXhigh = [...upToHigh, 'xhigh'];
const upToMax = [...upToXhigh, 'max'];
const upToUltra = [...upToMax, 'ultra'];

/**
 * Only models that differ from the common four levels need an entry: gpt-5.6-luna gets five and
 * the other three get six.
 */
const codexEffortLevels = new Map([
    ['gpt-6-astra', upToUltra],
    ['gpt-5.6-sol', upToUltra],
    ['gpt-5.6-terra', upToUltra],
    ['gpt-5.6-luna', upToMax],
]);

/**
 * A model missing here has no levels, in contrast to the codex map, where a missing model gets the
 * common ones.
 */
const agyEffortLevels = new Map([['Gemini 3.8 Flash', upToHigh]]);

export function effortDisplayName(key: string): string {
    // Only the first letter is raised, so medium becomes Medium. The key xhigh needs its own case,
    // as it would otherwise read Xhigh.
    return key === 'xhigh' ? 'xHigh' : key.charAt(0).toUpperCase() + key.slice(1);
}

/**
 * Keeps the order of the given levels and does not check them, so levels reported by a session can
 * be passed in as they are.
 */
export function effortLevelOptions(levels: readonly string[]): EffortLevelOption[] {
    return levels.map((key) => ({ key, name: effortDisplayName(key) }));
}

export function getClaudeEffortLevels(): EffortLevelOption[] {
    // The same five levels for every Claude model; the model key that the table's signature allows
    // is ignored.
    return effortLevelOptions(upToMax);
}

export function getCodexEffortLevels(modelKey?: string | null): EffortLevelOption[] {
    // No model and an unknown model are treated alike: null becomes an empty key, which the map
    // does not hold, and both get low to xhigh.
    return effortLevelOptions(codexEffortLevels.get(modelKey ?? '') ?? upToXhigh);
}

/** Most models of this agent have their effort in their name, and so no levels to choose. */
export function getAgyEffortLevels(modelKey?: string | null): EffortLevelOption[] {
    // An empty list means that there is no effort to choose, and the default effort for such a
    // model is then null.
    return effortLevelOptions(agyEffortLevels.get(modelKey ?? '') ?? []);
}

/**
 * Looked up with the flavor as given, not normalized. An agent outside this record thus gets no
 * effort levels, even though the mode and model getters give it a fallback list.
 */
export const effortLevelTable: Record<AgentKey, (modelKey?: string | null) => EffortLevelOption[]> = {
    claude: getClaudeEffortLevels,
    codex: getCodexEffortLevels,
    // Written out because the record type requires an entry for each agent, including those
    // without levels.
    gemini: () => [],
    openclaw: () => [],
    agy: getAgyEffortLevels,
};
