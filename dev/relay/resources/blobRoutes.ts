import type { Blobs } from '../blobs';
import { found, openRoute, type RawBody, Refusal, type Route } from '../http/route';

/** Encrypted files for whoever has their address, without a token, as a separate storage service gives them out. */
export function blobRoutes(blobs: Blobs): Route[] {
    const path = '/blobs/{ticket}';
    const receive = (ticket: string | undefined, byForm: boolean, read: (fields: string[]) => Promise<Uint8Array>) => {
        const upload = found(blobs.upload(ticket ?? ''), 'No such upload');
        if ((upload.formFields !== undefined) !== byForm) {
            throw new Refusal(405, 'This upload was offered by the other method');
        }
        return read(Object.keys(upload.formFields ?? {})).then((blob) => {
            if (blob.length !== upload.size) {
                throw new Refusal(400, `Announced ${upload.size} bytes, got ${blob.length}`);
            }
            upload.store(blob);
            return {};
        });
    };
    return [
        openRoute<RawBody>({
            method: 'PUT',
            path,
            namesClient: false,
            rawBody: true,
            answer: ({ params, body }) => receive(params.ticket, false, async () => body.bytes),
        }),
        openRoute<RawBody>({
            method: 'POST',
            path,
            namesClient: false,
            rawBody: true,
            answer: ({ params, body }) => receive(params.ticket, true, (fields) => readForm(body, fields)),
        }),
        openRoute({
            method: 'GET',
            path,
            namesClient: false,
            answer: ({ params }) => ({
                reply: {
                    type: 'application/octet-stream',
                    body: found(blobs.download(params.ticket ?? ''), 'No such file'),
                },
            }),
        }),
    ];
}

async function readForm({ type, bytes }: RawBody, fields: string[]): Promise<Uint8Array> {
    // React Native's types for `FormData` have no methods to read a form, so Node's are cast to a `Map`.
    const form = (await new Response(new Uint8Array(bytes), { headers: { 'content-type': type } })
        .formData()
        .catch(() => undefined)) as unknown as Map<string, unknown> | undefined;
    const names = [...(form?.keys() ?? [])];
    const file = form?.get('file');
    // Storage services refuse a file that comes before the fields that permit it.
    if (names.join() !== [...fields, 'file'].join() || !(file instanceof Blob)) {
        throw new Refusal(400, `Expected the form fields ${[...fields, 'file'].join(', ')}`);
    }
    return new Uint8Array(await file.arrayBuffer());
}
