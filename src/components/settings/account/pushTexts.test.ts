/*
 * Checks the texts of the push rows: the shortened token, the label and explanation of each
 * permission state, and the lines under a registered token. The functions are pure, so plain
 * values go in and the strings are compared.
 */
import { expect, it } from 'vitest';
import {
    buildPushTokenSubtitle,
    formatPushPermissionLabel,
    formatPushPermissionSubtitle,
    formatPushTokenFingerprint,
} from './pushTexts';

// Twelve characters inside the wrapper stay whole. The thirteenth brings the cut: six from each
// end remain and the "g" in the middle gives way to the ellipsis. A token without the wrapper is
// cut the same way.
it.each([
    ['ExponentPushToken[abcdefghijkl]', 'abcdefghijkl'],
    ['ExponentPushToken[abcdefghijklm]', 'abcdef…hijklm'],
    ['a-token-of-another-service', 'a-toke…ervice'],
])('%s is shown as %s', (token, fingerprint) => {
    expect(formatPushTokenFingerprint(token)).toBe(fingerprint);
});

it.each([
    [null, 'Loading', 'Checking'],
    [{ status: 'granted', granted: true, canAskAgain: true }, 'Allowed', 'can receive'],
    [{ status: 'undetermined', granted: false, canAskAgain: true }, 'Not requested', 'can still be shown'],
    [{ status: 'denied', granted: false, canAskAgain: false }, 'Denied', 'The system has stopped prompting.'],
] as const)('the permission %j reads %s', (permission, label, explanation) => {
    expect(formatPushPermissionLabel(permission)).toBe(label);
    expect(formatPushPermissionSubtitle(permission)).toContain(explanation);
});

it("describes a registration without its token, and with this device's name only when it is its own", () => {
    const record = { id: 'r1', token: 'abcdefghijklm', createdAt: 0, updatedAt: 86_400_000 };
    const linesOf = (isCurrentDevice: boolean) =>
        buildPushTokenSubtitle(record, { isCurrentDevice, currentDeviceLabel: 'Mine', currentAppLabel: null }).split(
            '\n',
        );
    // Built with toLocaleString as in the code under test, so the expectation holds in whatever
    // locale and time zone the test runs.
    const facts = [
        `Registered: ${new Date(0).toLocaleString()}`,
        `Last seen: ${new Date(86_400_000).toLocaleString()}`,
        'Server ID: r1',
        'Token: abcdef…hijklm',
    ];
    // The app label is null and leaves no empty line behind, so the facts follow the device's name
    // directly.
    expect(linesOf(true)).toEqual(['Mine', ...facts]);
    expect(linesOf(false)).toEqual(['Other device or stale registration', ...facts]);
});
