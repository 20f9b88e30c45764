/*
 * Pins down the texts for the sandbox and for skipped permissions, including input of unexpected
 * shape.
 */
import { expect, it } from 'vitest';
import { formatDangerouslySkipPermissionsMetadata, formatSandboxMetadata } from './sessionFacts';

// A sandbox that is not an object is written as it is. An object counts as enabled unless enabled
// is exactly false, and details that are empty or not strings are left out.
it.each([
    [null, 'Disabled'],
    ['read-only', 'read-only'],
    [false, 'false'],
    [{ enabled: false, networkMode: 'none' }, 'Disabled'],
    [{ sessionIsolation: {}, networkMode: '' }, 'Enabled'],
    [{ networkMode: 'none', workspaceRoot: '/home/ada/app' }, 'Enabled | network=none | workspace=~/app'],
])('the sandbox %j reads "%s"', (sandbox, text) => {
    expect(formatSandboxMetadata(sandbox, '/home/ada')).toBe(text);
});

// The order matters: an explicit flag beats the mode, and the sandbox counts only for the claude
// flavor.
it.each([
    [false, 'claude', 'bypassPermissions', null, 'Disabled'],
    [undefined, 'codex', 'yolo', null, 'Enabled'],
    [undefined, 'claude', 'default', { enabled: true }, 'Enabled'],
    [undefined, undefined, 'default', { enabled: true }, 'Unknown'],
    [undefined, 'claude', 'default', {}, 'Unknown'],
])('skipping permissions with flag %s, %s in %s and %j: %s', (flag, flavor, mode, sandbox, text) => {
    expect(formatDangerouslySkipPermissionsMetadata(flag, flavor, mode, sandbox)).toBe(text);
});
