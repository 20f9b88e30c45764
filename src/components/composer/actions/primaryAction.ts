export type PrimaryAction = 'stop' | 'blocked' | 'send' | 'sending' | 'idle' | 'voice';

interface ComposerState {
    hasComposerContent: boolean;
    isSendBlocked?: boolean;
    isSendDisabled?: boolean;
    /** An earlier message is under way. */
    isSending?: boolean;
    showAbortButton?: boolean;
    /** There is a way to stop the agent, and it has not been taken yet. */
    canAbort?: boolean;
    canVoice?: boolean;
}

/** What the main button means now. Content beats stopping: what is typed while the agent works can be sent. */
export function resolveAgentInputPrimaryAction(state: ComposerState): PrimaryAction {
    if (state.hasComposerContent) {
        if (state.isSendBlocked) return 'blocked';
        if (state.isSending) return 'sending';
        return state.isSendDisabled ? 'idle' : 'send';
    }
    if (state.showAbortButton && state.canAbort) return 'stop';
    return state.canVoice && !state.isSendDisabled ? 'voice' : 'idle';
}
