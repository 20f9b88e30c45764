import { fieldsOf } from '@/utils/values/fields';
import type { AgentEvent, NormalizedMessage } from '../messageTypes';

const USAGE_LIMIT = /^Claude AI usage limit reached\|(\d+)$/;

/**
 * Some of what an agent says or does is shown as one line instead: that it has reached its usage limit, named the
 * session, or begun to plan. The line takes the place of the whole record.
 */
export function parseMessageAsEvent(record: NormalizedMessage): AgentEvent | undefined {
    if (record.isSidechain || record.role !== 'agent') return undefined;
    for (const block of record.content) {
        if (block.type === 'text') {
            const endsAt = USAGE_LIMIT.exec(block.text)?.[1];
            if (endsAt) return { type: 'limit-reached', endsAt: Number(endsAt) };
        }
        if (block.type !== 'tool-call') continue;
        if (block.name === 'mcp__jorvi__change_title') {
            const { title } = fieldsOf(block.input);
            if (typeof title === 'string') return { type: 'message', message: `Title changed to "${title}"` };
        }
        if (block.name === 'EnterPlanMode' || block.name === 'enter_plan_mode') {
            return { type: 'message', message: 'Entering plan mode' };
        }
    }
    return undefined;
}

/** A path counts only as a whole: "./sh" may be any program. */
const SHELLS = new Set(['bash', 'sh', 'zsh'].flatMap((name) => [name, `/bin/${name}`, `/usr/bin/${name}`]));

/** A tool's command in one line: as the person would type it, without the shell that runs it. */
export function stringifyToolCommand(command: unknown): string | undefined {
    if (typeof command === 'string') return command.trim() || undefined;
    if (!Array.isArray(command)) return undefined;
    const words = command
        .filter((word) => typeof word === 'string')
        .map((word) => word.trim())
        .filter(Boolean);
    const [shell = '', flag = ''] = words;
    const inShell = words.length >= 3 && SHELLS.has(shell) && (flag === '-c' || flag === '-lc');
    return words.slice(inShell ? 2 : 0).join(' ') || undefined;
}
