import type { ToolCall } from '@/sync/transcript/messageTypes';
import { t } from '@/text/t';
import { fieldsOf } from '@/utils/values/fields';
import type { Metadata } from '@/wire/metadata';
import { getEditPieces } from './editPieces';
import { listOf, nonEmptyText, trimmedText } from './inputValues';
import { isAwaitingPermission } from './isAwaitingPermission';
import { jorviToolDisplay } from './jorviToolDisplay';
import { getPatchFiles } from './patches/getPatchChanges';
import { getShellControl, getTerminalToolCommand } from './terminalCalls';
import { getToolSummaryCategory, isMCPToolName } from './toolCategories';
import { withoutSessionFolder } from './withoutSessionFolder';

type Call = Pick<ToolCall, 'name' | 'input'> &
    Partial<Pick<ToolCall, 'title' | 'description' | 'state' | 'permission'>>;

const DETAIL_KEYS = [
    'query',
    'title',
    'name',
    'objective',
    'workspaceId',
    'requestId',
    'ask_id',
    'id',
    'task_id',
    'toAgentId',
    'targetAgentId',
    'target',
    'agent_id',
    'server',
    'at',
    'subject',
    'summary',
    'task_name',
    'agent_name',
    'taskId',
    'operation',
    'action',
    'reason',
    'prompt',
    'message',
    'command',
];

/** Descriptions that say no more than the icon does. */
const STOCK_PHRASES = new Set([
    'terminal',
    'bash',
    'run command',
    'running command',
    'search',
    'web search',
    'read',
    'read file',
    'edit',
    'edit file',
    'write',
    'write file',
    'fetch url',
    'task',
]);

const ACTIONS = {
    terminal: t('toolGroup.ran'),
    edit: t('toolGroup.edited'),
    read: t('toolGroup.read'),
    search: t('toolGroup.searched'),
    web: t('toolGroup.fetched'),
};

export const normalizeActivityText = (text: string) => text.trim().replace(/\s+/g, ' ').toLowerCase();

const capitalize = (word: string) => word.charAt(0).toUpperCase() + word.slice(1);

export function formatToolName(name: string): string {
    const words = name.replace(/([a-z])([A-Z])/g, '$1 $2').split(/[-_\s]+/);
    return words.filter(Boolean).map(capitalize).join(' ');
}

export const formatSnakeCaseTitle = (part: string) =>
    part.toLowerCase().split('_').filter(Boolean).map(capitalize).join(' ');

export const formatMCPTitle = (name: string): string =>
    `MCP: ${name
        .replace(/^mcp__/, '')
        .split('__')
        .map(formatSnakeCaseTitle)
        .join(' ')}`;

const nameOf = (name: string) => (isMCPToolName(name) ? formatMCPTitle(name) : formatToolName(name));

export function getToolActivityAction(name: string): string {
    const category = getToolSummaryCategory(name);
    if (category !== 'task' && category !== 'other') return ACTIONS[category];
    if (name === 'Task' || name === 'Agent') return t('toolGroup.ranTask');
    return nameOf(name);
}

export function getToolDisplayTitle({ name, title, state, permission }: Call): string {
    // "Edited" would say that the edit was made, though it failed or still waits for permission.
    const isUndone = state === 'error' || isAwaitingPermission({ permission });
    const action = isUndone ? nameOf(name) : getToolActivityAction(name);
    return trimmedText(title) ?? jorviToolDisplay.get(name)?.title ?? action;
}

const firstOfAll = (files: readonly string[]): string | undefined =>
    files.length > 1 ? `${files[0]} +${files.length - 1}` : files[0];

function namedDetail(fields: Record<string, unknown>): string | undefined {
    const source = typeof fields.input === 'object' && fields.input !== null ? fieldsOf(fields.input) : fields;
    const key = DETAIL_KEYS.find((each) => trimmedText(source[each]));
    const detail = key && trimmedText(source[key]);
    // An agent marks a task of its list as begun or finished, and often names it by its number alone.
    const status = trimmedText(source.taskId) && trimmedText(source.status)?.replaceAll('_', ' ');
    return status ? `${key === 'taskId' ? '#' : ''}${detail}, ${status}` : detail;
}

/** Gemini lists the files that it reads, and usually there is just one. */
const placesIn = (fields: Record<string, unknown>): string[] =>
    listOf(fields.locations).flatMap((place) => nonEmptyText(fieldsOf(place).path) ?? []);

/** The one file that a call reads or edits, as its agent spells it. */
export function getCallFile({ name, input }: Call): string | undefined {
    const category = getToolSummaryCategory(name);
    if (category !== 'read' && category !== 'edit') return undefined;
    const fields = fieldsOf(input);
    const places = placesIn(fields);
    const named = [fields.file_path, fields.target_file, fields.notebook_path, places.length === 1 && places[0]];
    return named.find((path) => typeof path === 'string' && path.trim() !== '') as string | undefined;
}

/** What the call works on. */
export function getToolSummaryDetail(call: Call): string | undefined {
    const fields = fieldsOf(call.input);
    // A search names a place as well, but what it looks for tells more.
    const sought = getToolSummaryCategory(call.name) === 'search' ? (fields.pattern ?? fields.query) : undefined;
    return (
        getTerminalToolCommand(call) ??
        trimmedText(sought) ??
        trimmedText(fields.file_path ?? fields.target_file ?? fields.notebook_path) ??
        firstOfAll(getPatchFiles(call.input)) ??
        trimmedText(getEditPieces(fields)[0]?.path) ??
        trimmedText(fields.path ?? fields.target_directory) ??
        trimmedText(firstOfAll(placesIn(fields))) ??
        trimmedText(fields.pattern) ??
        trimmedText(fields.url) ??
        namedDetail(fields) ??
        // Some tools take a program or a question as it is.
        trimmedText(call.input) ??
        trimmedText(call.description)
    );
}

/** Whether a normalised text only repeats the tool's name. */
export function isGenericToolDescription(name: string, said: string): boolean {
    const names = [name, formatToolName(name)].map(normalizeActivityText);
    return names.some((each) => said === each || said === `running ${each}`);
}

/** The call's own description, unless it only repeats the tool's name or the detail. */
export function getProviderActivityDescription({ name, description }: Call, normalDetail: string): string | undefined {
    const text = trimmedText(description);
    if (!text) return undefined;
    const said = normalizeActivityText(text);
    return said === normalDetail || STOCK_PHRASES.has(said) || isGenericToolDescription(name, said) ? undefined : text;
}

/** A call in one line. */
export function getToolActivityLabel(call: Call, metadata?: Pick<Metadata, 'path'> | null): string {
    const shellLabel = getTerminalToolCommand(call) ?? getShellControl(call)?.label;
    if (shellLabel) return shellLabel;
    const label = describeActivity(call);
    return isAwaitingPermission(call) ? label : withoutSessionFolder(label, metadata);
}

function describeActivity(call: Call): string {
    const { name, input, state, permission } = call;
    const detail = getToolSummaryDetail({ name, input }) ?? '';
    // The agent's own words about an edit may name another file, or none.
    if (detail && getToolSummaryCategory(name) === 'edit') {
        return `${getToolDisplayTitle({ name, input, state, permission })}: ${detail}`;
    }
    const said = normalizeActivityText(detail);
    const normalDetail = said && !isGenericToolDescription(name, said) ? said : '';
    // Beside a subject, the description in an input is not about the call: it is the longer text of a task.
    const fields = fieldsOf(input);
    const isOfTask = trimmedText(fields.subject) !== undefined && fields.description === call.description;
    const description = isOfTask ? undefined : getProviderActivityDescription(call, normalDetail);
    if (description) return description;
    const title = getToolDisplayTitle(call);
    // Some agents name the file in the title, too.
    const isNamed = ` ${normalizeActivityText(title)} `.includes(` ${normalDetail} `);
    return normalDetail && !isNamed ? `${title}: ${detail}` : title;
}
