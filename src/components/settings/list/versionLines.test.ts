/*
 * Runs manifests of varying shape, some malformed, through the formatters and compares the
 * finished strings, so type checks, fallbacks and separators are covered together.
 */
import { expect, it } from 'vitest';
import { formatBuildSubtitle, formatVersionLine, getBuildConfig } from './versionLines';

const buildCommitSha = '0123456789abcdef';

// The first row is half past midnight at +01:00, so in UTC it falls into the previous year. Its
// 59.999 seconds are cut off, not rounded up.
it.each([
    [
        { buildCommitSha, buildCommitTimestamp: '2026-01-01T00:30:59.999+01:00' },
        'Commit 2025-12-31 23:30 UTC / 0123456',
    ],
    [{ buildCommitSha }, 'Commit / 0123456'],
    [{ buildCommitTimestamp: 'some day' }, 'Commit some day'],
    [{ buildCommitSha: 7, buildCommitTimestamp: {} }, undefined],
    ['no object', undefined],
])('the build line of %j', (app, line) => {
    expect(formatBuildSubtitle(getBuildConfig({ extra: { app } }))).toBe(line);
});

it.each([
    [{ version: '2.1.0', runtimeVersion: '18' }, '2.1.0 / runtime 18'],
    [{ version: '2.1.0', runtimeVersion: { policy: 'fingerprint' } }, '2.1.0'],
    [null, '1.0.0'],
])('the version line of %j', (manifest, line) => {
    expect(formatVersionLine(manifest)).toBe(line);
});
