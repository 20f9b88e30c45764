/*
 * Checks the Kez metadata schema from both sides: a full record must come through unchanged, and
 * altered copies must be refused. The alterations are laid over the shared record, so it has to
 * stay valid, or they would be refused for another reason.
 */
import { expect, it } from 'vitest';
import { KezMetadataV1Schema } from './kezMetadata';

const capabilities = {
    abort: true,
    attachments: { enabled: true, maxBytes: 1, mediaTypes: ['image/*'] },
    files: { browse: true, read: true, search: true, write: true },
    modelSelection: true,
    reasoningSelection: true,
    permissionModeSelection: true,
    resume: true,
    rpcMethods: [],
    shell: true,
    steering: true,
};
const draft = { text: 'hi', providerId: 'p', modelId: 'm', effort: 'low', serviceTier: null, permissionMode: 'ask' };
/**
 * Version 2 and `messageReceipts` play the newer harness: the schema takes any positive integer as
 * version and does not declare the second.
 */
const metadata = {
    path: '/p',
    kezMetadataVersion: 2,
    client: { id: 'kez', name: 'Kez', version: '1' },
    providers: [],
    models: [],
    operatingModes: [],
    draft,
    session: { status: 'idle', modelLocked: false },
    capabilities: { ...capabilities, messageReceipts: true },
    tools: [],
};

it('keeps what a newer harness adds', () => expect(KezMetadataV1Schema.parse(metadata)).toStrictEqual(metadata));

it.each([
    [{ kezMetadataVersion: 0 }],
    [{ kezMetadataVersion: 1.5 }],
    [{ client: { ...metadata.client, id: 'claude' } }],
    [{ tools: undefined }],
    [{ draft: { ...draft, serviceTier: undefined } }],
    [{ capabilities: { ...capabilities, steering: undefined } }],
])('refuses %j', (fields) => {
    // The JSON round trip removes keys set to undefined, so those cases test a key that is really
    // absent, as in received data.
    const received = JSON.parse(JSON.stringify({ ...metadata, ...fields }));
    expect(KezMetadataV1Schema.safeParse(received).success).toBe(false);
});
