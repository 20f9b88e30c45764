/*
 * Replays taps on one group and changes of attention through `toggleGroup` and `followAttention`,
 * then checks what `isGroupOpen` says. The second table checks that a repeated step returns the
 * very same object.
 */
import { expect, it } from 'vitest';
import type { AgentWorkGroupItem } from './groupMessages';
import { type Attention, followAttention, isGroupOpen, NO_OPEN_GROUPS, toggleGroup } from './openGroups';

const LOOKING: Attention = { isActive: true, isInBackground: false, runningTurnId: null };
/**
 * The group under test belongs to the user message 'u', so 'another runs' must not open it.
 */
const steps = {
    runs: { ...LOOKING, runningTurnId: 'u' },
    'runs unseen': { ...LOOKING, isActive: false, runningTurnId: 'u' },
    'another runs': { ...LOOKING, runningTurnId: 'other' },
    covered: { ...LOOKING, isActive: false },
    background: { ...LOOKING, isInBackground: true },
};
type Step = keyof typeof steps | 'tap';

it.each<[Step[], boolean, boolean]>([
    [[], false, false],
    [['tap'], false, true],
    [['tap', 'tap'], false, false],
    [['runs'], false, true],
    [['runs', 'another runs'], false, true],
    [['another runs'], false, false],
    [['runs unseen'], false, false],
    [['runs', 'tap'], false, false],
    [['runs', 'covered'], false, true],
    [['runs', 'background'], false, false],
    [['tap', 'covered'], false, true],
    [['tap', 'background'], false, false],
    [[], true, true],
    [['tap'], true, false],
    [['tap', 'background'], true, true],
])('after %j a group (waiting for a permission: %s) is open: %s', (happened, hasPendingPermission, isOpen) => {
    const group = { id: 'work-a', turnUserMessageId: 'u', hasPendingPermission } as AgentWorkGroupItem;
    // For ['runs', 'tap'], 'runs' puts 'u' into `watched`, which opens the group. The tap then
    // finds it open and adds 'work-a' to `closed`, which outweighs `watched`.
    const groups = happened.reduce(
        (before, step) => (step === 'tap' ? toggleGroup(before, group) : followAttention(before, steps[step])),
        NO_OPEN_GROUPS,
    );
    expect(isGroupOpen(followAttention(groups, LOOKING), group)).toBe(isOpen);
});

it.each(Object.entries(steps))(
    'has nothing more to note the second time, or the list would draw for ever: %s',
    (_, step) => {
        // Starting with a watched turn gives 'background' something to reset the first time.
        const once = followAttention(followAttention(NO_OPEN_GROUPS, steps['another runs']), step);
        expect(followAttention(once, step)).toBe(once);
    },
);
