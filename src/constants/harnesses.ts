/**
 * The agent programs that run a session on a computer, by the keys that the computers use for them. To add one, begin
 * here: the type check then asks for all that has to be said about it elsewhere.
 */
export const HARNESS_NAMES = {
    claude: 'Claude Code',
    codex: 'Codex',
    agy: 'Antigravity',
    kez: 'Ombrix',
    gemini: 'Gemini',
    openclaw: 'OpenClaw',
} as const;
export type Harness = keyof typeof HARNESS_NAMES;

export const HARNESSES = Object.keys(HARNESS_NAMES) as readonly Harness[];

/** Where there is little room, and in lists of facts. */
export const SHORT_HARNESS_NAMES: Readonly<Record<Harness, string>> = {
    ...HARNESS_NAMES,
    claude: 'Claude',
    kez: 'Kez',
};

/** The harnesses that can be started, in the order in which choices list them. */
export const HARNESS_ORDER = ['claude', 'codex', 'agy', 'kez'] as const satisfies readonly Harness[];
export type StartableHarness = (typeof HARNESS_ORDER)[number];

/** The order in which a new session looks for a harness that its computer has. */
export const NEW_SESSION_AGENT_ORDER = HARNESS_ORDER;

/** Sessions of these harnesses still show, but no new one can be started. */
const retired: Record<Exclude<Harness, StartableHarness>, true> = { gemini: true, openclaw: true };
export const RETIRED_HARNESSES: ReadonlySet<string> = new Set(Object.keys(retired));

/** A daemon that does not say which agents it has found is older than all but these. */
const OLDEST_HARNESSES: readonly StartableHarness[] = ['claude', 'codex', 'kez'];
const isYoung = (key: string) => HARNESS_ORDER.some((young) => young === key && !OLDEST_HARNESSES.includes(young));

/** Which agents' programs a computer's daemon has found. A daemon may leave any of them out. */
type HarnessAvailability = Readonly<Record<string, boolean | number | undefined>>;

export function isHarness(key: string | null | undefined): key is Harness {
    return typeof key === 'string' && Object.hasOwn(HARNESS_NAMES, key);
}

/** Returns the key itself if the table has no name for it. */
export function getHarnessName(key: string): string {
    return isHarness(key) ? HARNESS_NAMES[key] : key;
}

export function isRetiredHarness(key: string): boolean {
    return RETIRED_HARNESSES.has(key);
}

interface HarnessOffer {
    availability?: HarnessAvailability;
    /** Whether the computer runs the Kez harness, which the availability map does not say. */
    jorviAgentAvailable: boolean;
}

export function isHarnessAvailable({
    availability,
    jorviAgentAvailable,
    key,
}: HarnessOffer & { key: string }): boolean {
    if (key === 'kez') return jorviAgentAvailable;
    return availability ? availability[key] === true : !isYoung(key);
}

/** The choices of a picker. They are never empty, and include the selected harness even if it is missing now. */
export function listAvailableHarnesses(offer: HarnessOffer & { selected: string }): { key: string; name: string }[] {
    const listed = HARNESS_ORDER.filter(
        (key) => isHarnessAvailable({ ...offer, key }) || (key === offer.selected && !isYoung(key)),
    );
    return (listed.length > 0 ? listed : OLDEST_HARNESSES).map((key) => ({ key, name: getHarnessName(key) }));
}

/** The harness to start: another one if `key` is retired or if the computer's daemon lacks it. */
export function resolveMachineAgent(key: string, availability?: HarnessAvailability): string {
    const has = (candidate: string) => !availability || availability[candidate] === true;
    const isRetired = isRetiredHarness(key);
    if (!isRetired && has(key)) return key;
    return HARNESS_ORDER.find(has) ?? (isRetired ? 'claude' : key);
}
