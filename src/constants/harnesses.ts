/** The agent programs that run a session on a computer, by the keys that the computers use for them. */
export const HARNESS_NAMES: Readonly<Record<string, string>> = {
    claude: 'Claude Code',
    codex: 'Codex',
    agy: 'Antigravity',
    kez: 'Ombrix',
    gemini: 'Gemini',
    openclaw: 'OpenClaw',
};

/** The harnesses that can be started, in the order in which choices list them. */
export const HARNESS_ORDER = ['claude', 'codex', 'agy', 'kez'] as const;

/** The order in which a new session looks for a harness that its computer has. */
export const NEW_SESSION_AGENT_ORDER = HARNESS_ORDER;

/** Sessions of these harnesses still show, but no new one can be started. */
export const RETIRED_HARNESSES = new Set(['gemini', 'openclaw']);

/** Which agents' programs a computer's daemon has found. A daemon may leave any of them out. */
type HarnessAvailability = Readonly<Record<string, boolean | number | undefined>>;

/** Returns the key itself if the table has no name for it. */
export function getHarnessName(key: string): string {
    return (Object.hasOwn(HARNESS_NAMES, key) && HARNESS_NAMES[key]) || key;
}

export function isRetiredHarness(key: string): boolean {
    return RETIRED_HARNESSES.has(key);
}

interface HarnessOffer {
    availability?: HarnessAvailability;
    /** Whether the computer runs the Kez harness, which the availability map does not say. */
    jorviAgentAvailable: boolean;
}

/** A daemon that reports no map is older than Antigravity, but has the other agents. */
export function isHarnessAvailable({
    availability,
    jorviAgentAvailable,
    key,
}: HarnessOffer & { key: string }): boolean {
    if (key === 'kez') return jorviAgentAvailable;
    return availability ? availability[key] === true : key !== 'agy';
}

/** The choices of a picker. They are never empty, and include the selected harness even if it is missing now. */
export function listAvailableHarnesses(offer: HarnessOffer & { selected: string }): { key: string; name: string }[] {
    const withoutAgy = HARNESS_ORDER.filter((key) => key !== 'agy');
    const listed = HARNESS_ORDER.filter(
        (key) => isHarnessAvailable({ ...offer, key }) || (key === offer.selected && key !== 'agy'),
    );
    return (listed.length > 0 ? listed : withoutAgy).map((key) => ({ key, name: getHarnessName(key) }));
}

/** The harness to start: another one if `key` is retired or if the computer's daemon lacks it. */
export function resolveMachineAgent(key: string, availability?: HarnessAvailability): string {
    const has = (candidate: string) => !availability || availability[candidate] === true;
    const isRetired = isRetiredHarness(key);
    if (!isRetired && has(key)) return key;
    return HARNESS_ORDER.find(has) ?? (isRetired ? 'claude' : key);
}
