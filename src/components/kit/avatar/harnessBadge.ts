/*
 * Chooses which harness's mark an avatar's badge shows and how large it is drawn, as shares of the
 * avatar's size.
 */
import { HARNESS_ORDER, type StartableHarness } from '@/constants/harnesses';
import { brandMarkHeight } from '../marks/brandMark';

const iconShare: Record<StartableHarness, number> = { kez: 0.36, codex: 0.3, claude: 0.34, agy: 0.42 };

/** The client says more than the flavour: a Kez session may run any provider's agent. */
export function resolveAvatarHarness(
    flavor: string | null | undefined,
    clientId: string | null | undefined,
): StartableHarness | undefined {
    if (clientId === 'kez') return 'kez';
    // A flavour that the order does not list gives undefined, which leaves the avatar without a
    // badge.
    return HARNESS_ORDER.find((harness) => harness === flavor);
}

export function harnessBadgeSizes(size: number, harness: StartableHarness) {
    const iconSize = Math.round(size * iconShare[harness]);
    return {
        circleSize: Math.round(size * 0.42),
        iconSize,
        iconHeight: harness === 'kez' ? Math.round(brandMarkHeight(iconSize)) : iconSize,
    };
}
