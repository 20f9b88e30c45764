/**
 * Turns a system's identifier into its display name. Keys must be lower case, because the lookup
 * lowers its input; unknown names come back unchanged.
 */
const platformNames = new Map([
    ['darwin', 'macOS'],
    ['win32', 'Windows'],
    ['linux', 'Linux'],
    ['android', 'Android'],
    ['ios', 'iOS'],
    ['aix', 'AIX'],
    ['freebsd', 'FreeBSD'],
    ['openbsd', 'OpenBSD'],
    ['sunos', 'SunOS'],
]);

export function formatOSPlatform(platform: string | null | undefined): string {
    return platformNames.get(platform?.toLowerCase() ?? '') ?? platform ?? '';
}
