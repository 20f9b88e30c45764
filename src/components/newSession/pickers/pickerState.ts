export type PickerKind = 'machine' | 'path' | 'worktree' | 'agent' | 'settings';

/**
 * The `zIndex` of each layer. The backdrop lies over the composer, so a tap there only closes the open picker. The
 * panel lies over the backdrop, so a tap there opens another picker.
 */
export const NEW_SESSION_PICKER_LAYERS = { composer: 10, backdrop: 15, config: 20, popup: 151 } as const;

export function resolvePickerToggleAction(state: {
    activePicker: PickerKind | null;
    pendingPicker: PickerKind | null;
    requestedPicker: PickerKind;
}): 'close-active' | 'keep-pending' | 'open' {
    if (state.requestedPicker === state.activePicker) return 'close-active';
    return state.requestedPicker === state.pendingPicker ? 'keep-pending' : 'open';
}

/**
 * Cancels the opening of a picker that waits for the keyboard. Removing the subscription also ends the timer of that
 * wait.
 */
export function cancelPendingPickerOpenState(holders: {
    pendingPickerRef: { current: PickerKind | null };
    subscriptionRef: { current: { remove(): void } | null };
}): void {
    holders.pendingPickerRef.current = null;
    holders.subscriptionRef.current?.remove();
    holders.subscriptionRef.current = null;
}
