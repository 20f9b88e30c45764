type MicTapAction = 'send' | 'stop' | 'hint';

/**
 * What a short tap on the composer's main button does. To talk, the button has to be held, which a tap only shows as a
 * hint.
 */
export function resolveMicTapAction(state: { hasContent: boolean; canStop: boolean; canTalk: boolean }): MicTapAction {
    if (state.hasContent) return 'send';
    if (state.canStop) return 'stop';
    return state.canTalk ? 'hint' : 'send';
}
