/** A language the person reads, as the device names it. Either code may be missing. */
export interface DeviceLocale {
    /** ISO 639, such as "pt" or "zh". */
    readonly languageCode: string | null;
    /** ISO 15924, such as "Hant". */
    readonly scriptCode: string | null;
}

/** Says in which language the app shows its texts, so that they are spoken and drawn accordingly. */
export type TellLanguage = (code: string) => void;
