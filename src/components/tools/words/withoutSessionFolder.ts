import type { Metadata } from '@/wire/metadata';

const SPECIAL = /[\\^$.*+?()[\]{}|]/g;

/** A line about a call, which names files of the session from its folder: a row has no room for more. */
export function withoutSessionFolder(line: string, metadata: Pick<Metadata, 'path'> | null | undefined): string {
    const root = metadata?.path.replace(/[/\\]+$/, '');
    if (!root) return line;
    // Not the end of a longer path, and not the folder itself.
    const folder = new RegExp(`(?<![\\w./\\\\~-])${root.replace(SPECIAL, '\\$&')}[/\\\\](?=[^\\s/\\\\])`, 'gi');
    return line.replace(folder, '');
}
