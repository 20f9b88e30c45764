/** Characters that turn the direction of a text, or that no typeface draws although an agent reads them. */
const DECEIVING =
    // biome-ignore lint/suspicious/noControlCharactersInRegex: after each of them a phone chooses the direction anew
    /\u034F|[\u001C-\u001E\u0085\u17B4\u17B5\u00AD\u061C\u115F\u1160\u2028-\u202E\u2060-\u206F\u3164\uFFA0\uFFF0-\uFFFB\u{1BCA0}-\u{1BCA3}\u{1D173}-\u{1D17A}\u{E0000}-\u{E00FF}\u{E01F0}-\u{E0FFF}]/u;
/**
 * Direction marks keep the punctuation between words of Hebrew and Arabic in order. Elsewhere they would mirror a "<".
 */
const STRAY_DIRECTION = /[\u200E\u200F](?<![\u0590-\u08FF][\u200E\u200F])(?![\u0590-\u08FF])/u;
/** A byte order mark belongs only at the beginning, where it tells how the letters of a file are stored. */
const STRAY_ORDER_MARK = /(?!^)\uFEFF/u;
/**
 * One variation selector chooses the form of an ideograph, or whether a symbol or a key is drawn as a picture. Several
 * in a row can hide any text.
 */
const STRAY_SELECTOR =
    /(?:\uFE0F(?!\u20E3)|[\uFE00-\uFE0E\u{E0100}-\u{E01EF}])(?<![\u00A9\u00AE\u203C-\u3299\u{1F000}-\u{1FAFF}][\uFE0E\uFE0F])(?<![\u3400-\u9FFF\uF900-\uFAFF\u{20000}-\u{3FFFF}][\uFE00-\uFE0F\u{E0100}-\u{E01EF}])/u;
/**
 * Joiners belong between emoji, and beside letters of the scripts from Arabic to Mongolian: there they also join a
 * foreign word to its ending.
 */
const STRAY_JOINER =
    /[\u200C\u200D](?<![\uFE0F\u0600-\u1AFF\u203C-\u3299\u{1F000}-\u{1FAFF}][\u200C\u200D])(?![\u0600-\u1AFF])/u;
/** These choose the form of a Mongolian letter, or set its last vowel apart. */
const STRAY_MONGOLIAN = /[\u180B-\u180F](?<![\u1820-\u18AA][\u180B-\u180F])/u;
/** The zero-width space separates the words of Thai, Lao, Burmese and Khmer, which are written without blanks. */
const STRAY_WORD_BREAK =
    /\u200B(?<![\u0E00-\u0EFF\u1000-\u109F\u1780-\u17FF]\u200B)(?![\u0E00-\u0EFF\u1000-\u109F\u1780-\u17FF])/u;
/** The flags of England, Scotland and Wales are a black flag that is followed by invisible letters. */
const FLAG =
    /\u{1F3F4}\u{E0067}\u{E0062}(?:\u{E0065}\u{E006E}\u{E0067}|\u{E0073}\u{E0063}\u{E0074}|\u{E0077}\u{E006C}\u{E0073})\u{E007F}/u;
/** A lone carriage return ends a line, and so a comment, for PowerShell, JavaScript and Python, but it is not drawn. */
const LONE_RETURN = /\r(?![\r\n]|$)/u;
const ALL = new RegExp(
    [
        FLAG,
        DECEIVING,
        STRAY_DIRECTION,
        STRAY_ORDER_MARK,
        STRAY_SELECTOR,
        STRAY_JOINER,
        STRAY_MONGOLIAN,
        STRAY_WORD_BREAK,
        LONE_RETURN,
    ]
        .map(({ source }) => source)
        .join('|'),
    'gu',
);
const drawn = (sign: string): string => {
    if (sign === '\r') return '\n';
    return FLAG.test(sign) ? sign : '\uFFFD'.repeat(sign.length);
};
/** A quick test for the many long texts that hold none of these characters. */
const UNUSUAL = /[^\n\t -~]/;

/**
 * Makes deceiving characters visible in a text that somebody reads before they decide. Each code unit becomes one mark,
 * or a line break if that is how programs read it, so that colours and emphasis keep their places.
 */
export const markTurningSigns = (text: string): string => (UNUSUAL.test(text) ? text.replace(ALL, drawn) : text);
