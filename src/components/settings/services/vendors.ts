export const VENDOR_TITLES = { anthropic: 'Claude Code', gemini: 'Google Gemini', openai: 'OpenAI Codex' } as const;
export type Vendor = keyof typeof VENDOR_TITLES;

/** The connected vendors that the app has a name for, in the order of the profile. */
export function knownVendors(connectedServices: readonly string[]): Vendor[] {
    return [...new Set(connectedServices)].filter((id): id is Vendor => Object.hasOwn(VENDOR_TITLES, id));
}
