/** Command lines below this version get a warning that they are outdated. */
export const MINIMUM_CLI_VERSION = '0.10.0';

/**
 * Exactly three numbers are required, and a leading "v" is refused.
 */
const WELL_FORMED = /^\d+\.\d+\.\d+(-[0-9A-Za-z.-]+)?(\+[0-9A-Za-z.-]+)?$/;
const DIGITS = /^\d+$/;

export function isWellFormedVersion(version: string): boolean {
    return WELL_FORMED.test(version);
}

/**
 * Reads the numbers before the first dash. An empty piece counts as 0 and any other piece that is
 * not all digits as NaN: "1.x.3" gives 1, NaN, 3.
 */
function coreNumbers(version: string): number[] {
    const core = version.split('-', 1)[0] ?? '';
    return core.split('.').map((piece) => (piece === '' ? 0 : DIGITS.test(piece) ? Number(piece) : Number.NaN));
}

/** Compares major, minor, patch and whatever follows them; pre-releases equal their release. */
export function compareVersions(first: string, second: string): -1 | 0 | 1 {
    const left = coreNumbers(first);
    const right = coreNumbers(second);
    for (let index = 0; index < Math.max(left.length, right.length); index++) {
        // A missing number counts as 0, so 1.2 equals 1.2.0. NaN is neither greater nor less, so
        // its place decides nothing: 1.x.3 is below 1.2.4 because of 3 and 4.
        const a = left[index] ?? 0;
        const b = right[index] ?? 0;
        if (a > b) return 1;
        if (a < b) return -1;
    }
    return 0;
}

/** Identifiers of digits may be longer than a number can hold, so they compare as texts of equal length. */
function compareIdentifiers(first: string, second: string): number {
    const firstIsNumber = DIGITS.test(first);
    // An identifier of digits comes before one with letters: beta.10 < beta.x.
    if (firstIsNumber !== DIGITS.test(second)) return firstIsNumber ? -1 : 1;
    let left = first;
    let right = second;
    if (firstIsNumber) {
        // The lookahead leaves one digit standing, so "02" becomes "2" and "0" stays "0".
        left = first.replace(/^0+(?=\d)/, '');
        right = second.replace(/^0+(?=\d)/, '');
        if (left.length !== right.length) return left.length - right.length;
    }
    // Texts compare by UTF-16 code units, so capitals come first: Beta < alpha.
    return left === right ? 0 : left < right ? -1 : 1;
}

/** Semantic Versioning 2.0.0 precedence: 1.2.1-beta.2 < 1.2.1-beta.10 < 1.2.1-rc.1 < 1.2.1. */
export function compareVersionsWithPrerelease(first: string, second: string): -1 | 0 | 1 {
    // Build metadata has to go first, because a dash within it would look like the start of a
    // pre-release.
    const [left = '', right = ''] = [first, second].map((version) => version.split('+', 1)[0] ?? '');
    const byCore = compareVersions(left, right);
    if (byCore !== 0) return byCore;

    const leftDash = left.indexOf('-');
    const rightDash = right.indexOf('-');
    // At least one dash is missing here, so equal positions mean two releases. Otherwise the side
    // without a dash is the release and ranks higher.
    if (leftDash < 0 || rightDash < 0) return leftDash === rightDash ? 0 : leftDash < 0 ? 1 : -1;

    // Only the first dash separates: "1.2.1-rc-2.1" gives "rc-2" and "1".
    const leftIdentifiers = left.slice(leftDash + 1).split('.');
    const rightIdentifiers = right.slice(rightDash + 1).split('.');
    for (let index = 0; index < Math.max(leftIdentifiers.length, rightIdentifiers.length); index++) {
        const a = leftIdentifiers[index];
        const b = rightIdentifiers[index];
        // Everything before was equal, so the shorter list comes first: beta < beta.2.
        if (a === undefined) return -1;
        if (b === undefined) return 1;
        const order = compareIdentifiers(a, b);
        // The order may be a difference in length, such as -3, so it is reduced to its sign.
        if (order !== 0) return order < 0 ? -1 : 1;
    }
    return 0;
}

/**
 * Without a version the answer is false. A pre-release counts as its release, so 0.10.0-beta.1
 * meets a minimum of 0.10.0.
 */
export function isVersionSupported(version: string | null | undefined, minimum = MINIMUM_CLI_VERSION): boolean {
    return !!version && compareVersions(version, minimum) >= 0;
}

export function parseVersion(version: string): { major: number; minor: number; patch: number } | null {
    const core = version.split('-', 1)[0] ?? '';
    const match = /^(\d+)\.(\d+)\.(\d+)(?:\.|$)/.exec(core);
    return match && { major: Number(match[1]), minor: Number(match[2]), patch: Number(match[3]) };
}
