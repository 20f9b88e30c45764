const FIRST_SYLLABLE = 0xac00;
const SYLLABLES = 11_172;
/**
 * The consonants that can stand below the vowel of a Korean syllable, in the order in which Unicode numbers the
 * syllables.
 */
const BELOW_VOWEL =
    ' ㄱ ㄲ ㄱㅅ ㄴ ㄴㅈ ㄴㅎ ㄷ ㄹ ㄹㄱ ㄹㅁ ㄹㅂ ㄹㅅ ㄹㅌ ㄹㅍ ㄹㅎ ㅁ ㅂ ㅂㅅ ㅅ ㅆ ㅇ ㅈ ㅊ ㅋ ㅌ ㅍ ㅎ';
const BELOW = BELOW_VOWEL.split(' ');

/**
 * A Korean keyboard joins the first letter of a new word to the syllable before it, until the next letter comes. If
 * `text` continues `start` in that way, this returns `text` with syllable and letter apart.
 */
export function partSyllable(start: string, text: string): string {
    const last = start.length - 1;
    const before = start.charCodeAt(last) - FIRST_SYLLABLE;
    const joined = text.charCodeAt(last) - FIRST_SYLLABLE;
    const isSameAbove = Math.floor(before / BELOW.length) === Math.floor(joined / BELOW.length);
    if (!isSameAbove || before < 0 || joined >= SYLLABLES || !text.startsWith(start.slice(0, last))) return text;
    const [old, now] = [BELOW[before % BELOW.length]!, BELOW[joined % BELOW.length]!];
    return now.startsWith(old) ? start + now.slice(old.length) + text.slice(start.length) : text;
}
