/** The agent programs that run a session on a computer, by the keys that the computers use for them. */
export const HARNESS_NAMES: Readonly<Record<string, string>> = {
    claude: 'Claude Code',
    codex: 'Codex',
    agy: 'Antigravity',
    kez: 'Ombrix',
    gemini: 'Gemini',
    openclaw: 'OpenClaw',
};

/** Those that can be started, in the order in which choices list them. */
export const HARNESS_ORDER = ['claude', 'codex', 'agy', 'kez'] as const;

/** The order in which a new session looks for a harness that its computer has. */
export const NEW_SESSION_AGENT_ORDER = HARNESS_ORDER;

/** Their sessions still show, but none can be started. */
export const RETIRED_HARNESSES = new Set(['gemini', 'openclaw']);

/** Which agents' programs a computer's daemon has found. A computer need not tell. */
type HarnessAvailability = Readonly<Record<string, boolean | number | undefined>>;

/** A key that the table lacks stands for itself. */
export function getHarnessName(key: string): string {
    return (Object.hasOwn(HARNESS_NAMES, key) && HARNESS_NAMES[key]) || key;
}

export function isRetiredHarness(key: string): boolean {
    return RETIRED_HARNESSES.has(key);
}

interface HarnessOffer {
    availability?: HarnessAvailability;
    /** The computer has a machine of the Kez harness, whose presence no map tells. */
    jorviAgentAvailable: boolean;
}

/** Daemons that report no map are older than Antigravity, but have the others. */
export function isHarnessAvailable({
    availability,
    jorviAgentAvailable,
    key,
}: HarnessOffer & { key: string }): boolean {
    if (key === 'kez') return jorviAgentAvailable;
    return availability ? availability[key] === true : key !== 'agy';
}

/** For a picker: never empty, and with the selected harness even where it is missing now. */
export function listAvailableHarnesses(offer: HarnessOffer & { selected: string }): { key: string; name: string }[] {
    const withoutAgy = HARNESS_ORDER.filter((key) => key !== 'agy');
    const listed = HARNESS_ORDER.filter(
        (key) => isHarnessAvailable({ ...offer, key }) || (key === offer.selected && key !== 'agy'),
    );
    return (listed.length > 0 ? listed : withoutAgy).map((key) => ({ key, name: getHarnessName(key) }));
}

/** The harness to start instead of one that is retired or that the computer's daemon lacks. */
export function resolveMachineAgent(key: string, availability?: HarnessAvailability): string {
    const has = (candidate: string) => !availability || availability[candidate] === true;
    const isRetired = isRetiredHarness(key);
    if (!isRetired && has(key)) return key;
    return HARNESS_ORDER.find(has) ?? (isRetired ? 'claude' : key);
}
