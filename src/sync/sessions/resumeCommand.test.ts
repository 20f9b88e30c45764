/*
 * Checks the shell command that resumes a session on its own computer, and the form of it that is
 * copied. Metadata without a conversation id, a Kez session and null metadata give no command.
 */
import { expect, it } from 'vitest';
import { sampleKezMetadata, sampleMetadata } from '../storage/testing/sampleRecords';
import { buildResumeCommand, buildResumeCommandBlock } from './resumeCommand';

const claudeSessionId = 'c1';

// A quote in a path is escaped for its shell: closed, escaped and reopened after cd, but doubled
// after Set-Location, where the curly one is doubled too. A blank path drops the change of
// directory. A Codex flavor with just a Claude id still resumes Claude.
it.each([
    [sampleMetadata({ claudeSessionId }), "cd '/home/ada/app' && jorvi claude --resume 'c1'"],
    [sampleMetadata({ claudeSessionId, path: "/it's" }), "cd '/it'\\''s' && jorvi claude --resume 'c1'"],
    [
        sampleMetadata({ claudeSessionId, os: 'Win32', path: "C:\\it's a dog’s" }),
        "Set-Location -LiteralPath 'C:\\it''s a dog’’s'; jorvi claude --resume 'c1'",
    ],
    [sampleMetadata({ flavor: 'gpt', codexThreadId: 't', path: ' ' }), "jorvi codex --resume 't'"],
    [sampleMetadata({ flavor: 'codex', claudeSessionId, path: '' }), "jorvi claude --resume 'c1'"],
    [sampleMetadata(), null],
    [sampleKezMetadata({ claudeSessionId }), null],
    [null, null],
])('resumes on the computer, %#', (metadata, command) => expect(buildResumeCommand(metadata)).toBe(command));

it('copies one line for each step', () => {
    expect(buildResumeCommandBlock(sampleMetadata({ claudeSessionId }))?.copyText).toBe(
        "cd '/home/ada/app'\njorvi claude --resume 'c1'",
    );
});
