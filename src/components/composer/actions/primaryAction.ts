export type PrimaryAction = 'stop' | 'blocked' | 'send' | 'idle' | 'voice';

interface ComposerState {
    hasComposerContent: boolean;
    isSendBlocked?: boolean;
    isSendDisabled?: boolean;
    showAbortButton?: boolean;
    /** There is a way to stop the agent, and it has not been taken yet. */
    canAbort?: boolean;
    canVoice?: boolean;
}

/** What the main button means now. Content beats stopping: what is typed while the agent works can be sent. */
export function resolveAgentInputPrimaryAction(state: ComposerState): PrimaryAction {
    if (state.hasComposerContent) {
        if (state.isSendBlocked) return 'blocked';
        return state.isSendDisabled ? 'idle' : 'send';
    }
    if (state.showAbortButton && state.canAbort) return 'stop';
    return state.canVoice && !state.isSendDisabled ? 'voice' : 'idle';
}
