import type { Metadata } from '@/wire/metadata';

const SPECIAL = /[\\^$.*+?()[\]{}|]/g;

/**
 * Names the session's files in a line about a call by their path inside the session's folder, since a row has little
 * room.
 */
export function withoutSessionFolder(line: string, metadata: Pick<Metadata, 'path'> | null | undefined): string {
    const root = metadata?.path.replace(/[/\\]+$/, '');
    if (!root) return line;
    // Matches neither the end of a longer path nor the folder itself.
    const folder = new RegExp(`(?<![\\w./\\\\~-])${root.replace(SPECIAL, '\\$&')}[/\\\\](?=[^\\s/\\\\])`, 'gi');
    return line.replace(folder, '');
}
