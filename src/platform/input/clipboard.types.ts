export interface Clipboard {
    /** Fails when the system does not take the text. */
    writeText(text: string): Promise<void>;
    /** Empty when the clipboard holds no text or may not be read. */
    readText(): Promise<string>;
    /** A PNG as a data address, whose base64 may be broken into lines. Null when there is no picture to read. */
    readImage(): Promise<string | null>;
}
