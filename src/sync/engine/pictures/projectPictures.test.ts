/*
 * Runs `ProjectPictures` against loads that the test answers by hand, to see what is requested,
 * published and kept as the project list changes.
 */
import { expect, it } from 'vitest';
import type { LoadedAvatar } from '@/wire/sessionAvatar';
import type { DecryptedProject } from '../../relay/resources/apiProjects';
import { ProjectPictures } from './projectPictures';

const project = (id: string, version: number, key = 1): DecryptedProject => ({
    project: { id } as DecryptedProject['project'],
    dataKey: Uint8Array.of(key),
    avatar: { ref: 'r', version, preview: { thumbhash: 'h', mimeType: 'image/png' } },
});

it('loads each picture once, and drops one that was overtaken', async () => {
    const answers: Record<string, () => void> = {};
    const published: string[] = [];
    const pictures = new ProjectPictures({
        load: (id, { version }, key) =>
            new Promise((resolve) => {
                // The key's single byte becomes text here, so version 1 with key 1 is filed under
                // `p1:1:1`.
                answers[`${id}:${version}:${key}`] = () => resolve({ ref: 'r', version } as LoadedAvatar);
            }),
        publish: (id, { version }) => published.push(`${id}:${version}`),
    });
    const settle = () => new Promise((resolve) => setTimeout(resolve, 0));

    pictures.replace([project('p1', 1), project('p10', 1)]);
    pictures.replace([project('p1', 2), project('p10', 1)]);
    // The second list adds only `p1:2:1`: the unchanged `p10` is still loading and is not
    // requested again.
    expect(Object.keys(answers)).toEqual(['p1:1:1', 'p10:1:1', 'p1:2:1']);
    for (const answer of Object.values(answers)) answer();
    await settle();
    // The answer for version 1 of `p1` arrives too, but its entry has been replaced, so it is not
    // published.
    expect(published).toEqual(['p10:1', 'p1:2']);

    // The same file may hold another picture when it is decrypted with another key.
    pictures.replace([project('p1', 2, 5), project('p10', 1)]);
    expect(Object.keys(answers)).toHaveLength(4);
    // `p1` is empty until the load with key 5 answers, while `p10` keeps its picture.
    expect([pictures.get('p1'), pictures.get('p10')]).toEqual([null, { ref: 'r', version: 1 }]);
});
