import { usualSpelling } from '@/utils/paths/windowsPath';
import type { Metadata } from '@/wire/metadata';

/** A path as it is shown: relative to the session's folder, where it lies inside it. */
export function resolvePath(path: string, metadata: Pick<Metadata, 'path'> | null | undefined): string {
    const root = metadata?.path;
    const spelled = (text: string) => usualSpelling(text).toLowerCase();
    if (!root || spelled(path.slice(0, root.length)) !== spelled(root)) return path;
    const rest = path.slice(root.length);
    if (!/^([/\\]|$)/.test(rest)) return path;
    return rest.slice(1) || '<root>';
}

/** What follows the last "/", or the whole path where nothing does. */
export const baseName = (path: string): string => path.slice(path.lastIndexOf('/') + 1) || path;
