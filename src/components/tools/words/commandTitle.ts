import { fieldsOf } from '@/utils/values/fields';
import { textOf } from './inputValues';

/** What agents write after a command: its folder, and often its purpose. */
const SURROUNDINGS = / \[current working directory ([^\]]*)\](?: \([\s\S]*\))?\s*$/;

/** Some agents tell of a command only by a title: "make check [current working directory /repo] (Run checks)". */
export function readCommandTitle(input: unknown): { command: string; cwd: string; description: string } {
    const title = textOf(fieldsOf(fieldsOf(input).toolCall).title) ?? '';
    // The command itself may contain these words, so only the last occurrence can be the agent's.
    const cut = title.lastIndexOf(' [current working directory ');
    const surroundings = cut > 0 ? SURROUNDINGS.exec(title.slice(cut)) : null;
    const noteStart = title.endsWith(')') ? title.indexOf('(', title.slice(0, -1).lastIndexOf(')') + 1) : -1;
    return {
        command: surroundings ? title.slice(0, cut) : title,
        cwd: surroundings?.[1] ?? '',
        description: noteStart < 0 ? '' : title.slice(noteStart + 1, -1),
    };
}
