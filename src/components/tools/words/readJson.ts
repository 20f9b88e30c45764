/** May also match within a text, where it changes nothing. */
const LONG_NUMBER = /[[:,\s]-?\d{16}/;

/** What a JSON text holds, or undefined if it is none. Whole numbers that would be rounded become texts. */
export function readJson(text: string): unknown {
    if (!/^\s*[{[]/.test(text)) return undefined;
    try {
        const value: unknown = JSON.parse(text);
        return LONG_NUMBER.test(text) ? JSON.parse(quoteLongNumbers(text)) : value;
    } catch {
        return undefined;
    }
}

const quoteIfRounded = (number: string): string =>
    /^-?\d+$/.test(number) && String(Number(number)) !== number ? `"${number}"` : number;

/** Goes from quote to quote: on a phone a pattern that finds each text or escape takes several times as long. */
function quoteLongNumbers(json: string): string {
    let isInText = false;
    const pieces = json.split('"').map((piece) => {
        if (!isInText) {
            isInText = true;
            return piece.replace(/[-+.\deE]{16,}/g, quoteIfRounded);
        }
        let end = piece.length;
        while (piece[end - 1] === '\\') end--;
        // After an odd number of backslashes the quote belongs to the text.
        isInText = (piece.length - end) % 2 === 1;
        return piece;
    });
    return pieces.join('"');
}
