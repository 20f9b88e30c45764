export type AvatarHarness = 'claude' | 'codex' | 'agy' | 'kez';

/** The product's mark is wider than high. */
export const BRAND_MARK = { width: 324, height: 141 } as const;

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
        iconHeight: harness === 'kez' ? Math.round((iconSize * BRAND_MARK.height) / BRAND_MARK.width) : iconSize,
    };
}
