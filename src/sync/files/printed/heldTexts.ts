import type { BashResult } from '../../ops/sessionFiles';

/** A text as it is at one moment. What is appended to a file later does not belong to it. */
export interface TextVersion {
    bytes: number;
    /** Changes with the text. */
    checksum: string;
}

/**
 * What has come of one version of a text. After a lost connection, reading goes on from there. Once all of it has come,
 * only what was made of it stays.
 */
export interface HeldText {
    readonly version: TextVersion;
    /** The pieces that have come, in base64 and by their number. */
    pieces: string[];
    /**
     * The pieces that are on their way. Who leaves a file and comes back waits for the same answer: on a slow line, a
     * second one would arrive only after it.
     */
    readonly coming: Map<number, Promise<BashResult>>;
    content?: { is: unknown };
}

/** Room for both sides of the largest picture. */
const MOST_BYTES = 2 * 10 * 1024 * 1024;

const bytesIn = ({ version, pieces, content }: HeldText) =>
    content ? version.bytes : pieces.reduce((sum, { length }) => sum + length * 0.75, 0);

/** The newest version of each text that was fetched last. A text that is still the same does not come again. */
export class HeldTexts {
    private readonly texts = new Map<string, HeldText>();

    find(key: string): HeldText | undefined {
        return this.texts.get(key);
    }

    /** The text of this version, of which nothing may have come yet. */
    open(key: string, version: TextVersion): HeldText {
        const known = this.texts.get(key);
        if (known?.version.checksum === version.checksum) return known;
        const text: HeldText = { version, pieces: [], coming: new Map() };
        this.texts.set(key, text);
        return text;
    }

    /** Makes room among the texts that were used longest ago. This one stays, whatever its length. */
    keep(key: string, text: HeldText): void {
        this.texts.delete(key);
        this.texts.set(key, text);
        let sum = 0;
        for (const each of this.texts.values()) sum += bytesIn(each);
        for (const [oldest, each] of this.texts) {
            if (sum <= MOST_BYTES || each === text) return;
            this.texts.delete(oldest);
            sum -= bytesIn(each);
        }
    }
}
