import type { ToolKind } from './toolbox';

const NEVER_ASKS = new Set(['auto', 'bypassPermissions', 'yolo', 'safe-yolo', 'full']);
const READS_ONLY = new Set(['plan', 'read-only']);

/** Whether the user decides about this call. Questions always reach them. */
export function needsPermission(kind: ToolKind, mode: string): boolean {
    if (kind === 'question') return true;
    if (kind === 'read' || NEVER_ASKS.has(mode)) return false;
    return !(kind === 'edit' && mode === 'acceptEdits');
}

export function mayChangeFiles(mode: string): boolean {
    return !READS_ONLY.has(mode);
}
