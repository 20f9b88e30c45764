/*
 * Works out which answers a permission request offers and, once a decision is on record, which
 * kinds of answer that record stands for. Both directions split on the same Codex test, because
 * Codex answers carry a `decision` word while the others carry a `mode` or a list of tools.
 * Offering and reading back also share `ruleOf`, so a rule that went out with an approval is
 * recognised in `allowedTools`. Nothing is sent from here: each answer only holds its payload in
 * `sent`.
 */
import type { PermissionReply } from '@/sync/ops/permissionAnswer';
import type { ToolPermission } from '@/sync/transcript/messageTypes';
import { t } from '@/text/t';
import { fieldsOf } from '@/utils/values/fields';
import { nonEmptyText } from '../words/inputValues';
import { knownTools } from '../words/knownTools';
import { isPlanToolName } from '../words/toolCategories';

export type AnswerKind = 'yes' | 'allEdits' | 'everything' | 'forTool' | 'forSession' | 'no' | 'stop';

/** An answer as its button offers it. */
export interface PermissionAnswer extends PermissionReply {
    kind: AnswerKind;
    label: string;
    /** The beginning of the log line if the answer could not be sent. */
    failure: string;
}

interface PermissionRequest {
    toolName: string;
    toolInput: unknown;
    flavor?: string | null;
    /** Whether the session's composer knows a mode. Answers that would set an unknown mode are not offered. */
    offersMode?: (mode: string) => boolean;
}

/**
 * Either sign is enough: CodexPatch counts even where the flavor is claude, and a plain Edit
 * counts where the flavor is codex.
 */
const isCodex = ({ toolName, flavor }: PermissionRequest) => flavor === 'codex' || toolName.startsWith('Codex');

/** The rule by which "don't ask again" remembers this call. */
function ruleOf({ toolName, toolInput }: PermissionRequest): string {
    // Only Bash is remembered by its command, with the full text: `ls` gives `Bash(ls)`. Without a
    // command the rule is the bare tool name.
    const command = toolName === 'Bash' ? nonEmptyText(fieldsOf(toolInput).command) : undefined;
    return command ? `Bash(${command})` : toolName;
}

/**
 * `more` is spread last and replaces whole fields, so a caller that passes its own `sent` has to
 * repeat `approved: true` in it.
 */
const yes = (more?: Partial<PermissionAnswer>): PermissionAnswer => ({
    kind: 'yes',
    label: t('common.yes'),
    sent: { approved: true },
    failure: 'Failed to approve permission:',
    ...more,
});

const codexAnswers = (): PermissionAnswer[] => [
    yes({ sent: { approved: true, decision: 'approved' } }),
    {
        kind: 'forSession',
        label: t('codex.permissions.yesForSession'),
        sent: { approved: true, decision: 'approved_for_session' },
        failure: 'Failed to approve for session:',
    },
    {
        kind: 'stop',
        label: t('codex.permissions.stopAndExplain'),
        sent: { approved: false, decision: 'abort' },
        failure: 'Failed to abort permission:',
    },
];

/** The answers that a request offers, from top to bottom. */
export function getPermissionAnswers(request: PermissionRequest): PermissionAnswer[] {
    if (isCodex(request)) return codexAnswers();
    // Without `offersMode`, each mode counts as known.
    const { offersMode = () => true } = request;
    const isPlan = isPlanToolName(request.toolName);
    const answers = [yes()];
    // An editing tool whose session lacks acceptEdits falls through to 'forTool'. A plan tool
    // never does, and neither does an empty name, which would make an empty rule.
    if ((isPlan || knownTools.get(request.toolName)?.isEditor) && offersMode('acceptEdits')) {
        answers.push({
            kind: 'allEdits',
            label: t('claude.permissions.yesAllowAllEdits'),
            sent: { approved: true, mode: 'acceptEdits' },
            failure: 'Failed to approve all edits:',
        });
    } else if (request.toolName && !isPlan) {
        answers.push({
            kind: 'forTool',
            label: t('claude.permissions.yesForTool'),
            sent: { approved: true, allowTools: [ruleOf(request)] },
            failure: 'Failed to approve for session:',
        });
    }
    if (isPlan && offersMode('bypassPermissions')) {
        answers.push({
            kind: 'everything',
            label: t('claude.permissions.yesAllowEverything'),
            sent: { approved: true, mode: 'bypassPermissions' },
            failure: 'Failed to bypass permissions:',
        });
    }
    answers.push({
        kind: 'no',
        label: t('claude.permissions.noTellClaude'),
        sent: { approved: false },
        failure: 'Failed to deny permission:',
    });
    return answers;
}

function givenToCodex({ status, decision }: ToolPermission): AnswerKind[] {
    // Codex has no plain "no" on offer, so a denial without 'abort' matches no button.
    if (status === 'denied') return decision === 'abort' ? ['stop'] : [];
    if (status !== 'approved') return [];
    if (decision === 'approved_for_session') return ['forSession'];
    // An approval without a decision word counts as a plain yes. One with any other word, such as
    // 'abort', stands for nothing.
    return !decision || decision === 'approved' ? ['yes'] : [];
}

/** The answers that the computer's record of the decision stands for. They need not be among those offered. */
export function getGivenAnswers(request: PermissionRequest, permission: ToolPermission): AnswerKind[] {
    if (isCodex(request)) return givenToCodex(permission);
    const { status, mode, allowedTools } = permission;
    // A pending or canceled request gives an empty list, even if a mode is already set.
    if (status !== 'approved') return status === 'denied' ? ['no'] : [];
    const given: AnswerKind[] = [];
    if (mode === 'acceptEdits') given.push('allEdits');
    if (mode === 'bypassPermissions') given.push('everything');
    // For the command `ls`, both `Bash` and `Bash(ls)` match, but `Bash(rm)` does not.
    if (allowedTools?.includes(request.toolName) || allowedTools?.includes(ruleOf(request))) given.push('forTool');
    // Several kinds can apply at once. The plain yes is only the fallback, as for an approval with
    // mode 'plan' and no matching rule.
    return given.length > 0 ? given : ['yes'];
}
