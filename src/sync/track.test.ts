/*
 * Checks what the events for a sent message and an applied update hand to `capture`, above all how
 * agent and origin follow from a session's metadata.
 */
import { expect, it, vi } from 'vitest';
import type { Metadata } from '@/wire/metadata';
import { tracking, trackMessageSent, trackOtaUpdateApplied } from './track';

/**
 * Rows name only the properties that differ from these.
 */
const unknown = {
    source: 'chat',
    session_agent: null,
    session_started_source: null,
    jorvi_cli_version: null,
    ota_version: null,
    ota_runtime_version: null,
};

// In the row for `openai`, `startedFromDaemon` outweighs `startedBy: 'terminal'`, so the source is
// `daemon`.
it.each([
    [null, {}],
    [{}, {}],
    [
        { flavor: 'openai', startedBy: 'terminal', startedFromDaemon: true, version: '1.4.0' },
        { session_agent: 'codex', session_started_source: 'daemon', jorvi_cli_version: '1.4.0' },
    ],
    [
        { flavor: 'claude', startedFromDaemon: false },
        { session_agent: 'claude', session_started_source: 'cli' },
    ],
])('a message to a session with %j', (metadata, expected) => {
    const capture = vi.spyOn(tracking, 'capture');
    trackMessageSent('chat', metadata as Metadata | null);
    expect(capture).toHaveBeenLastCalledWith('message_sent', { ...unknown, ...expected });
    trackOtaUpdateApplied();
    expect(capture).toHaveBeenLastCalledWith('ota_update_applied', { ota_version: null, ota_runtime_version: null });
});
