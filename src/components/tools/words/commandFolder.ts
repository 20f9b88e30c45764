import { fieldsOf } from '@/utils/values/fields';
import { readCommandTitle } from './commandTitle';
import { nonEmptyText } from './inputValues';
import { resolvePath } from './resolvePath';
import type { TitleContext } from './toolRules';

/** The folder in which a command runs, unless it is the session's own: the same command may do something else there. */
export function getCommandFolder({ tool: { input }, metadata }: TitleContext): string | undefined {
    const { cwd, workdir } = fieldsOf(input);
    const folders = [cwd, workdir, readCommandTitle(input).cwd].flatMap((folder) => nonEmptyText(folder) ?? []);
    const others = folders
        .map((folder) => resolvePath(folder, metadata))
        .filter((path) => !/^(<root>|\.\/?)$/.test(path));
    return [...new Set(others)].join(', ') || undefined;
}
