import { z } from 'zod';
import { flag, lenient, nullishFlag, nullishNumber, nullishText, text } from '@/wire/fields';

/**
 * What a record may say besides. Agents change what they write more often than phones are updated, and no record is
 * worth losing over such a member: one that is odd counts as missing.
 */

export const looseText = lenient(text);
export const looseFlag = lenient(flag);

/** These are often null. Taking that for a value is quicker than refusing it. */
export const nullishLooseText = nullishText.catch(undefined);
export const nullishLooseFlag = nullishFlag.catch(undefined);
export const nullishLooseNumber = nullishNumber.catch(undefined);

export function loosen<Shape extends Record<string, z.ZodType>>(object: z.ZodObject<Shape>): z.ZodObject<Shape> {
    const members = Object.entries(object.shape).map(([name, member]) => [name, member.catch(undefined)]);
    return z.object(Object.fromEntries(members) as Shape);
}
