import { brandMarkHeight } from '../marks/brandMark';

export type AvatarHarness = 'claude' | 'codex' | 'agy' | 'kez';

const iconShare: Record<AvatarHarness, number> = { kez: 0.36, codex: 0.3, claude: 0.34, agy: 0.42 };

/** The client says more than the flavour: a Kez session may run any provider's agent. */
export function resolveAvatarHarness(
    flavor: string | null | undefined,
    clientId: string | null | undefined,
): AvatarHarness | undefined {
    if (clientId === 'kez') return 'kez';
    return flavor === 'claude' || flavor === 'codex' || flavor === 'agy' ? flavor : undefined;
}

export function harnessBadgeSizes(size: number, harness: AvatarHarness) {
    const iconSize = Math.round(size * iconShare[harness]);
    return {
        circleSize: Math.round(size * 0.42),
        iconSize,
        iconHeight: harness === 'kez' ? Math.round(brandMarkHeight(iconSize)) : iconSize,
    };
}
