/** Local files by their address. Every call may reject. */
export interface Files {
    /** Ends with a slash. The system may empty it at any time. Null where there is none. */
    readonly cacheDirectory: string | null;
    read(address: string): Promise<Uint8Array<ArrayBuffer>>;
    /** In bytes. 0 for a folder or a missing file. */
    size(address: string): Promise<number>;
    /** Replaces what is there. */
    write(address: string, bytes: Uint8Array<ArrayBuffer>): Promise<void>;
    /** No error for a file that is gone. */
    delete(address: string): Promise<void>;
    /** The file as a part of a multipart form: append it under its name. */
    formPart(address: string, name: string, mediaType: string): Promise<Blob>;
}
