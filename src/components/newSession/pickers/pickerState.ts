export type PickerKind = 'machine' | 'path' | 'worktree' | 'agent' | 'settings';

/** Higher is in front: a tap on the composer only closes a picker, a tap on the panel opens its own. */
export const NEW_SESSION_PICKER_LAYERS = { composer: 10, backdrop: 15, config: 20, popup: 151 } as const;

export function resolvePickerToggleAction(state: {
    activePicker: PickerKind | null;
    pendingPicker: PickerKind | null;
    requestedPicker: PickerKind;
}): 'close-active' | 'keep-pending' | 'open' {
    if (state.requestedPicker === state.activePicker) return 'close-active';
    return state.requestedPicker === state.pendingPicker ? 'keep-pending' : 'open';
}

/** Calls off an opening that waits for the keyboard. The subscription owns the timer of that wait too. */
export function cancelPendingPickerOpenState(holders: {
    pendingPickerRef: { current: PickerKind | null };
    subscriptionRef: { current: { remove(): void } | null };
}): void {
    holders.pendingPickerRef.current = null;
    holders.subscriptionRef.current?.remove();
    holders.subscriptionRef.current = null;
}
