/*
 * Holds encrypted files in memory and hands out addresses for moving them. An upload takes two
 * steps: the request reserves a `ref` and registers an offer with the context's `blobs`, and the
 * offer's callback stores the bytes once they arrive. A download request looks the bytes up and
 * offers them at a new address. Computers in the same process can skip the offers through `store`
 * and `read`.
 */
import { randomBytes } from 'node:crypto';
import { z } from 'zod';
import type { AccountContext } from '../accountContext';
import { id } from '../http/fields';
import { accountRoute, found, Refusal, type Route } from '../http/route';

/**
 * 10,485,760 bytes; a file of exactly this size is still accepted.
 */
const MAX_BLOB_BYTES = 10 * 1024 * 1024;

export class Attachments {
    private blobs = new Map<string, Uint8Array>();

    constructor(private context: AccountContext) {}

    /** Stores an encrypted file of this session. Returns the `ref` by which a file record refers to it. */
    store(sessionId: string, blob: Uint8Array): string {
        const ref = this.reserve();
        this.keep(sessionId, ref, blob);
        return ref;
    }

    read(sessionId: string, ref: string): Uint8Array | undefined {
        // The session is part of the key, so a `ref` asked for under another session finds
        // nothing.
        return this.blobs.get(`${sessionId}/${ref}`);
    }

    /** Creates the `ref` of a file that has yet to be uploaded. */
    reserve(): string {
        return `att-${this.context.newId()}`;
    }

    keep(sessionId: string, ref: string, blob: Uint8Array): void {
        this.blobs.set(`${sessionId}/${ref}`, blob);
    }
}

/** `secondOrigin` gives the address of a file server on another port than the relay's. */
export function attachmentRoutes(secondOrigin: () => Promise<string>): Route[] {
    return [
        accountRoute({
            method: 'POST',
            path: '/v1/sessions/{id}/attachments/request-upload',
            namesClient: false,
            body: z.object({ filename: z.string(), size: z.int().positive() }),
            answer: async ({ account, params, body, origin, faults, names }) => {
                const sessionId = found(account.sessions.get(params.id!), 'Session not found').id;
                if (body.size > MAX_BLOB_BYTES) {
                    throw new Refusal(413, 'Attachment too large');
                }
                // Takes only the two changes that this route can play, so a `transfer` fault with
                // `wrongRef` or a size isn't used up here.
                const change = faults.takeFitting(
                    'transfer',
                    names,
                    (fault) => fault.change === 'putSecondPort' || fault.change === 'formPost',
                )?.change;
                // The `ref` goes out before any bytes exist. Until the upload's callback has run,
                // a download request for it gets a 404.
                const ref = account.attachments.reserve();
                // The order of the keys matters: the upload route expects the form's fields as
                // `key`, `policy` and then `file`.
                const formFields =
                    change === 'formPost' ? { key: ref, policy: randomBytes(12).toString('base64') } : undefined;
                const uploadPath = account.context.blobs.offerUpload({
                    size: body.size,
                    formFields,
                    store: (blob) => account.attachments.keep(sessionId, ref, blob),
                });
                // Either change moves the upload to the second origin, but only `formPost` adds
                // `method` and `formFields`. Without a fault the address is the one by which the
                // caller reached the relay.
                return {
                    ref,
                    uploadUrl: `${change === undefined ? origin : await secondOrigin()}${uploadPath}`,
                    ...(formFields && { method: 'POST', formFields }),
                };
            },
        }),
        accountRoute({
            method: 'POST',
            path: '/v1/sessions/{id}/attachments/request-download',
            namesClient: false,
            body: z.object({ ref: id }),
            answer: ({ account, params, body, origin }) => {
                const blob = found(account.attachments.read(params.id!, body.ref), 'Attachment not found');
                return { downloadUrl: `${origin}${account.context.blobs.offerDownload(blob)}` };
            },
        }),
    ];
}
