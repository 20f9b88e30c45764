import { randomUUID } from 'node:crypto';

interface Upload {
    /** Bytes that the app has announced. */
    size: number;
    /** Text fields that must come before the file in the form, in this order. Missing for an upload by PUT. */
    formFields?: Record<string, string>;
    store(blob: Uint8Array): void;
}

/** Open transfers. A ticket in the address is all that an upload or download needs, so it must be unguessable. */
export class Blobs {
    private uploads = new Map<string, Upload>();
    private downloads = new Map<string, Uint8Array>();

    /** Returns a path below the relay's address, as `offerDownload` does. */
    offerUpload(upload: Upload): string {
        const ticket = randomUUID();
        this.uploads.set(ticket, upload);
        return `/blobs/${ticket}`;
    }

    offerDownload(blob: Uint8Array): string {
        const ticket = randomUUID();
        this.downloads.set(ticket, blob);
        return `/blobs/${ticket}`;
    }

    upload(ticket: string): Upload | undefined {
        return this.uploads.get(ticket);
    }

    download(ticket: string): Uint8Array | undefined {
        return this.downloads.get(ticket);
    }
}
