/** Who answers the agent's questions: its own terminal, or the app. */
type ControlMode = 'mobile' | 'desktop';

type ControlledByUser = boolean | null | undefined;

export function resolveControlMode(controlledByUser: ControlledByUser): ControlMode {
    return controlledByUser === true ? 'mobile' : 'desktop';
}

export function resolveControlHandoffDirection(
    previous: ControlledByUser,
    next: ControlledByUser,
): 'desktop-to-mobile' | 'mobile-to-desktop' | null {
    if (next === true && previous !== true) return 'desktop-to-mobile';
    // If `next` is null or undefined, nobody has told who is in control, so there is no hand-off.
    if (previous === true && next === false) return 'mobile-to-desktop';
    return null;
}
