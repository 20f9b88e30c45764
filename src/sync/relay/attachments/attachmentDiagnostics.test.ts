/*
 * Checks that what is logged about a failed attachment transfer keeps its use but loses its
 * secrets. Raw texts and addresses go in, and the cases compare what is left: tokens, refs and
 * full addresses give way to placeholders, and doubtful values are dropped. The last case covers
 * how an error is recognised when instanceof cannot help.
 */
import { expect, it } from 'vitest';
import {
    AttachmentDiagnosticError,
    type AttachmentTransferLeg,
    classifyAttachmentTransferTarget,
    createAttachmentDiagnostic,
    formatAttachmentDiagnosticForLog,
    getAttachmentDiagnostic,
    sanitizeAttachmentDiagnostic,
} from './attachmentDiagnostics';

const leg = 'blob-download';

it('keeps clean texts only, in a fixed order', () => {
    const diagnostic = createAttachmentDiagnostic({
        reason: 'ref=a/b',
        message: 'Bearer abc',
        response: { status: 403, statusText: 'see https://files.example/x?token=1' },
        serverUrl: 'https://relay.example',
        url: 'https://files.example/x?token=1',
        leg,
    });
    // Comparing JSON strings makes the order of the keys count, which toEqual would ignore.
    expect(JSON.stringify(formatAttachmentDiagnosticForLog(diagnostic, { client: 'android/1.0.0' }))).toBe(
        JSON.stringify({
            leg,
            host: 'files.example',
            target: 'external-storage',
            status: 403,
            statusText: 'see [url:files.example]',
            message: '[redacted-token]',
            reason: 'ref=[attachment-ref]',
            client: 'android/1.0.0',
        }),
    );
});

// A bare "localhost:8081" parses as an address with the scheme "localhost:" and an empty host, so
// the text itself is tested instead.
it.each([
    ['https://user@files.example:9000/x', 'files.example:9000'],
    ['localhost:8081', 'localhost:8081'],
    [' 10.0.2.2:3005 ', '10.0.2.2:3005'],
    ['files.example', 'files.example'],
    ['a@files.example', undefined],
    ['files.example&a=b', undefined],
    ['secret', undefined],
])('takes %j as the host %s', (host, shown) => {
    expect(sanitizeAttachmentDiagnostic({ leg, host }).host).toBe(shown);
});

it('tells the relay from other hosts', () => {
    const relay = 'https://relay.example:3005';
    // The port belongs to the host, so the same name without :3005 counts as another host.
    expect(classifyAttachmentTransferTarget('https://relay.example:3005/blobs', relay)).toBe('jorvi-api');
    expect(classifyAttachmentTransferTarget('https://relay.example/blobs', relay)).toBe('external-storage');
    expect(classifyAttachmentTransferTarget('nowhere', relay)).toBe('unknown');
});

it('knows its errors without their type, and nothing else', () => {
    const error = new AttachmentDiagnosticError('Bearer abc', { leg, status: 404 });
    expect(error.message).toBe('[redacted-token]');
    expect(Object.isFrozen(error.diagnostic)).toBe(true);
    // The spread keeps the brand and the diagnostic but not the prototype, so only the brand can
    // identify this copy.
    expect(getAttachmentDiagnostic({ ...error })).toEqual({ leg, status: 404 });
    expect(getAttachmentDiagnostic({ diagnostic: { leg } })).toBeUndefined();
    expect(getAttachmentDiagnostic({ ...error, diagnostic: { leg, status: '404' } })).toBeUndefined();

    // A real instance is accepted without a check of its diagnostic's shape, so a missing leg does
    // no harm here.
    const strange = new AttachmentDiagnosticError('', { leg: 'elsewhere' as AttachmentTransferLeg, status: 1 });
    expect(getAttachmentDiagnostic(strange)).toEqual({ status: 1 });
});
