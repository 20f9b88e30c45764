import { runsWindows } from '@/utils/paths/windowsPath';
import type { Metadata } from '@/wire/metadata';
import type { Session } from '../records';

/** What the user types on the session's computer to go on with it there. */
export interface ResumeCommandBlock {
    /** The command that opens the session's directory, if that is known, and the command that resumes the session. */
    lines: string[];
    copyText: string;
}

type ResumableMetadata = Pick<
    Metadata,
    'client' | 'capabilities' | 'flavor' | 'codexThreadId' | 'claudeSessionId' | 'os'
> & { path?: string };

const codexFlavors = new Set(['codex', 'openai', 'gpt']);

const isWindows = (metadata: ResumableMetadata) => runsWindows(metadata.os);

/**
 * In PowerShell a quote inside quotes is doubled, and typographic quotes count as quotes too. In other shells the
 * quoted text has to end before a quote and begin again after it.
 */
function quote(text: string, forPowerShell: boolean): string {
    return `'${forPowerShell ? text.replace(/['‘’‚‛]/g, '$&$&') : text.replaceAll("'", "'\\''")}'`;
}

function invocation(metadata: ResumableMetadata): string | null {
    if (metadata.client?.id === 'kez' || metadata.capabilities?.resume === false) return null;
    if (codexFlavors.has(metadata.flavor ?? '') && metadata.codexThreadId) {
        return `jorvi codex --resume ${quote(metadata.codexThreadId, isWindows(metadata))}`;
    }
    if (metadata.claudeSessionId)
        return `jorvi claude --resume ${quote(metadata.claudeSessionId, isWindows(metadata))}`;
    return null;
}

export function buildResumeCommandBlock(metadata: ResumableMetadata | null | undefined): ResumeCommandBlock | null {
    const call = metadata && invocation(metadata);
    if (!call) return null;
    const lines = [call];
    if (metadata.path?.trim()) {
        const path = quote(metadata.path, isWindows(metadata));
        lines.unshift(isWindows(metadata) ? `Set-Location -LiteralPath ${path}` : `cd ${path}`);
    }
    return { lines, copyText: lines.join('\n') };
}

/** The same commands in one line. */
export function buildResumeCommand(metadata: ResumableMetadata | null | undefined): string | null {
    const block = buildResumeCommandBlock(metadata);
    return block && metadata ? block.lines.join(isWindows(metadata) ? '; ' : ' && ') : null;
}

export function getResumeCommandBlock(session: Pick<Session, 'metadata'>): ResumeCommandBlock | null {
    return buildResumeCommandBlock(session.metadata);
}

export function getResumeCommand(session: Pick<Session, 'metadata'>): string | null {
    return buildResumeCommand(session.metadata);
}
