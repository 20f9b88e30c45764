/*
 * Covers the order in which a picture is chosen: the session's own, then its project's, then null.
 */
import { expect, it } from 'vitest';
import { sampleKezMetadata, sampleSession } from '../storage/testing/sampleRecords';
import { resolveSessionAvatar } from './sessionPicture';

it('borrows the picture of its project only under the Kez harness', () => {
    const avatar = { ref: 'r', version: 1, mimeType: 'image/png', thumbhash: 't', uri: 'data:p' };
    const record = { externalId: 'e', name: 'P', kind: null, metadataVersion: 1, createdAt: 1, updatedAt: 1 };
    const projects = { p: { ...record, id: 'p', avatar } };
    const project = { id: ' p ', kind: 'x', name: 'P' };
    // The blank projectId is trimmed away, so the id comes from the metadata, where ' p ' becomes
    // the key 'p'.
    const kez = sampleSession({ projectId: ' ', metadata: sampleKezMetadata({ project }) });
    expect(resolveSessionAvatar(kez, projects)).toBe(avatar);
    expect(resolveSessionAvatar(kez, {})).toBeNull();
    // The project has a picture, but without Kez metadata it is never looked up.
    expect(resolveSessionAvatar(sampleSession({ projectId: 'p' }), projects)).toBeNull();
    const own = { ...avatar, uri: 'data:s' };
    expect(resolveSessionAvatar({ ...kez, avatar: own }, projects)).toBe(own);
});
