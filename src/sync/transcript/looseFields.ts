import { z } from 'zod';
import { flag, lenient, nullishFlag, nullishNumber, nullishText, text } from '@/wire/fields';

/**
 * Schemas for the optional members of a record. Agents change what they write more often than phones are updated, so a
 * member of an unexpected type counts as missing and does not cost the whole record.
 */

export const looseText = lenient(text);
export const looseFlag = lenient(flag);

/** For members that are often null: accepting null is quicker than refusing it and catching the error. */
export const nullishLooseText = nullishText.catch(undefined);
export const nullishLooseFlag = nullishFlag.catch(undefined);
export const nullishLooseNumber = nullishNumber.catch(undefined);

export function loosen<Shape extends Record<string, z.ZodType>>(object: z.ZodObject<Shape>): z.ZodObject<Shape> {
    const members = Object.entries(object.shape).map(([name, member]) => [name, member.catch(undefined)]);
    return z.object(Object.fromEntries(members) as Shape);
}
