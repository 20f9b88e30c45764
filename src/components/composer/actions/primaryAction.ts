export type PrimaryAction = 'stop' | 'blocked' | 'send' | 'sending' | 'idle' | 'voice';

interface ComposerState {
    hasComposerContent: boolean;
    isSendBlocked?: boolean;
    isSendDisabled?: boolean;
    /** An earlier message is still being sent. */
    isSending?: boolean;
    showAbortButton?: boolean;
    /** The agent can be stopped, and has not been asked to stop yet. */
    canAbort?: boolean;
    canVoice?: boolean;
}

/** What the main button does now. Sending comes before stopping: what is typed while the agent works can be sent. */
export function resolveAgentInputPrimaryAction(state: ComposerState): PrimaryAction {
    if (state.hasComposerContent) {
        if (state.isSendBlocked) return 'blocked';
        if (state.isSending) return 'sending';
        return state.isSendDisabled ? 'idle' : 'send';
    }
    if (state.showAbortButton && state.canAbort) return 'stop';
    return state.canVoice && !state.isSendDisabled ? 'voice' : 'idle';
}
