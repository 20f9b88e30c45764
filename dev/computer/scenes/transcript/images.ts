/*
 * Appends fourteen pictures to the session: seven samples, once as the user and once as the agent.
 * The bytes of each are encrypted with the blob key of the session and stored with the account,
 * and the reference that comes back goes into a file envelope. The records are appended together
 * at the end.
 */
import { encryptBlob } from '@/encryption/blob';
import { EnvelopeDialect } from '../../agent/dialect';
import { GIF, JPEG, THUMBHASH, WEBP } from '../../media/samples';
import { drawBadge } from '../../scratch/png';
import type { Scene } from '../scene';

/**
 * Width and height are written by hand and passed on as they stand, even where the content holds
 * no such picture.
 */
interface Sample {
    name: string;
    content: Uint8Array;
    width: number;
    height: number;
    damaged?: boolean;
}

const PNG = drawBadge(120, [33, 99, 214], [245, 215, 110]);
/**
 * Three samples are wrong on purpose: drawn.png holds SVG text under the name of a PNG, cut.png
 * has only the first 40 bytes of the badge, and damaged.png is whole here and spoilt only after
 * encryption.
 */
const SAMPLES: Sample[] = [
    { name: 'badge.png', content: PNG, width: 120, height: 120 },
    { name: 'photo.jpg', content: Buffer.from(JPEG, 'base64'), width: 96, height: 72 },
    { name: 'drawing.webp', content: Buffer.from(WEBP, 'base64'), width: 96, height: 72 },
    { name: 'moving.gif', content: Buffer.from(GIF, 'base64'), width: 48, height: 36 },
    { name: 'drawn.png', content: Buffer.from('<svg xmlns="http://www.w3.org/2000/svg"/>'), width: 96, height: 72 },
    { name: 'cut.png', content: PNG.subarray(0, 40), width: 120, height: 120 },
    { name: 'damaged.png', content: PNG, width: 120, height: 120, damaged: true },
];

export const images: Scene = {
    name: 'images',
    help: 'PNG, JPEG, WebP, GIF, a drawing that calls itself a picture, half a picture, and one that does not open, from the phone and from the computer',
    run: async (computer) => {
        const session = await computer.session();
        const envelopes = new EnvelopeDialect({ pace: computer.pace });
        const records = (['user', 'agent'] as const).flatMap((role) =>
            SAMPLES.map(({ name, content, width, height, damaged }) => {
                const blob = encryptBlob(content, session.record.seal.blobKey);
                // XOR with 0xff flips every bit, so the last byte surely differs from what
                // encryption wrote: 0x00 becomes 0xff.
                if (damaged) blob[blob.length - 1]! ^= 0xff;
                const ref = computer.account.attachments.store(session.id, blob);
                const image = { width, height, thumbhash: THUMBHASH };
                // The size is that of the plain content, not of the encrypted blob. Each picture
                // of the agent gets a turn id of its own, while those of the user have none.
                return envelopes.envelope(
                    { t: 'file', ref, name, size: content.length, image },
                    { role, turn: role === 'agent' ? computer.pace.id() : undefined },
                );
            }),
        );
        await session.record.append(records);
        return `${records.length} pictures in session ${session.id}`;
    },
};
