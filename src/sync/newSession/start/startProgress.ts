/** The step of a start that is under way. */
export type StartPhase = 'worktree' | 'spawning' | 'opening';

export function resolveNewSessionProgressLabel({
    phase,
    agentName,
    picksWorkspaces,
    createsBot = false,
}: {
    phase: StartPhase | 'avatar' | null;
    agentName: string;
    /** The start makes a workspace of a project, not a worktree of a folder. */
    picksWorkspaces: boolean;
    createsBot?: boolean;
}): string | null {
    switch (phase) {
        case null:
            return null;
        case 'worktree':
            return picksWorkspaces ? 'Creating workspace…' : 'Creating worktree…';
        case 'spawning':
            return createsBot ? 'Creating bot…' : `Starting ${agentName}…`;
        case 'avatar':
            return 'Putting on a face…';
        case 'opening':
            return createsBot ? 'Opening bot…' : 'Opening session…';
    }
}

/** What the button that starts does now. */
export function resolveNewSessionPrimaryAction({
    canSubmit,
    phase,
    canCancel,
}: {
    canSubmit: boolean;
    phase: StartPhase | 'avatar' | null;
    canCancel: boolean;
}): 'send' | 'idle' | 'stop' | 'busy' {
    if (phase) return canCancel ? 'stop' : 'busy';
    return canSubmit ? 'send' : 'idle';
}
