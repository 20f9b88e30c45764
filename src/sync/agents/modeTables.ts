import type { PlainTextKey } from '@/text/keys';
import { type AgentKey, CLI_VERSION_WITH_AUTO } from '../storage/agentDefaults';

/**
 * What each agent's own command line offers, in the order of the pickers. The names are the agents' own and are not
 * translated. Sessions that tell their own lists do without these.
 */

export interface PermissionModeRow {
    key: string;
    name: string;
    description: PlainTextKey;
    sinceCliVersion?: string;
}

export const permissionModeTable: Record<AgentKey, readonly PermissionModeRow[]> = {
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

export interface ModelRow {
    key: string;
    name: string;
    description: string | null;
    providerId?: string;
    providerName?: string;
}

const anthropic = { providerId: 'anthropic', providerName: 'Anthropic' };
const openai = { providerId: 'openai', providerName: 'OpenAI' };
const google = { providerId: 'google', providerName: 'Google' };

const model = (key: string, name: string, description: string | null, provider?: typeof openai): ModelRow => ({
    key,
    name,
    description,
    ...provider,
});

export const modelTable: Record<AgentKey, readonly ModelRow[]> = {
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

const upToXhigh = ['low', 'medium', 'high', 'xhigh'];
const upToMax = [...upToXhigh, 'max'];
const upToUltra = [...upToMax, 'ultra'];

/** The levels by which an agent's model can be told to think. Other agents have none. */
export function effortLevels(agent: string | null | undefined, modelKey: string | null | undefined): readonly string[] {
    switch (agent) {
        case 'claude':
            return upToMax;
        case 'codex':
            switch (modelKey) {
                case 'gpt-6-astra':
                case 'gpt-5.6-sol':
                case 'gpt-5.6-terra':
                    return upToUltra;
                case 'gpt-5.6-luna':
                    return upToMax;
                default:
                    return upToXhigh;
            }
        case 'agy':
            return modelKey === 'Gemini 3.8 Flash' ? ['low', 'medium', 'high'] : [];
        default:
            return [];
    }
}
