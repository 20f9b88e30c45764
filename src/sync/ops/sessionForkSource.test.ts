/*
 * Checks which kind of conversation a session's metadata offers for a copy.
 */
import { expect, it } from 'vitest';
import { sampleMetadata, sampleSession } from '../storage/testing/sampleRecords';
import { getSessionForkSource } from './sessionForkSource';

// An undefined kind means a null result: the codex flavor does not fall back to `claudeSessionId`,
// and blank values count as missing.
it.each([
    ['claude', { claudeSessionId: 'c1', codexThreadId: 't1' }],
    ['codex', { flavor: 'codex', claudeSessionId: 'c1', codexThreadId: 't1' }],
    [undefined, { flavor: 'codex', claudeSessionId: 'c1' }],
    [undefined, { claudeSessionId: ' ' }],
    [undefined, { claudeSessionId: 'c1', machineId: ' ' }],
    [undefined, { claudeSessionId: 'c1', path: '' }],
])('%s: %j', (kind, fields) =>
    expect(getSessionForkSource(sampleSession({ metadata: sampleMetadata(fields) }))?.kind).toBe(kind),
);
