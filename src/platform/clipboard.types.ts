export interface Clipboard {
    /** Fails when the system does not take the text. */
    writeText(text: string): Promise<void>;
    /** Empty when the clipboard holds no text or may not be read. */
    readText(): Promise<string>;
}
